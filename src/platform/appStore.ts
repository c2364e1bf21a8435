import { inTime } from './call'
import { device } from './system'

/** A purchase as Apple has signed it. It comes up again, after a restart of the app too, until it is finished. */
export interface AppleTransaction {
  id: string
  signed: string
  /** The account that the purchase was begun for. */
  accountToken: string
}

export interface AppleProduct {
  /** A plain number, and as Apple shows it: "¥28.00". */
  price: number | string
  displayPrice: string
}

/** "pending": somebody else has to allow it, a parent for instance. */
export type ApplePurchase = { state: 'purchased'; transaction: AppleTransaction } | { state: 'cancelled' | 'pending' | 'failed' }

interface Plugin {
  isAvailable(done: (answer: { available: boolean }) => void): void
  getProducts(options: { productIds: string[] }, done: (answer: { products: AppleProduct[] }) => void): void
  purchase(options: { productId: string; accountToken: string }, done: (answer: ApplePurchase) => void): void
  getUnfinished(done: (answer: { transactions: AppleTransaction[] }) => void): void
  startUpdates(changed: () => void): void
  stopUpdates(): void
  finish(options: { id: string }, done: () => void): void
}

/** What Apple sells in an iPhone's app; nothing on other devices, which pay elsewhere. */
export function getAppStore() {
  if (device() !== 'ios') return undefined
  const plugin = uni.requireNativePlugin('lysStorekit2') as Plugin | undefined
  const ask = <Answer>(run: (plugin: Plugin, done: (answer: Answer) => void) => void, otherwise: Answer) =>
    new Promise<Answer>(resolve => plugin ? run(plugin, resolve) : resolve(otherwise))
  /** For what doesn't wait for the member. */
  const askSoon: typeof ask = (run, otherwise) => inTime(ask(run, otherwise)).catch(() => otherwise)

  return {
    isAvailable: async () => (await askSoon((store, done) => store.isAvailable(done), { available: false })).available,
    getProduct: async (id: string) =>
      (await askSoon((store, done) => store.getProducts({ productIds: [id] }, done), { products: [] as AppleProduct[] })).products[0],
    purchase: (productId: string, accountToken: string) =>
      ask<ApplePurchase>((store, done) => store.purchase({ productId, accountToken }, done), { state: 'failed' }),
    /** Nothing when the phone stays silent. */
    getUnfinished: async () =>
      (await askSoon<{ transactions?: AppleTransaction[] }>((store, done) => store.getUnfinished(done), {})).transactions,
    /** Tells when a purchase has gone on outside of the app; the answer ends that. */
    watch(changed: () => void) {
      plugin?.startUpdates(changed)
      return () => plugin?.stopUpdates()
    },
    finish: (id: string) => askSoon<void>((store, done) => store.finish({ id }, done), undefined),
  }
}

export type AppStore = NonNullable<ReturnType<typeof getAppStore>>
