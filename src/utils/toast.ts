import { translate } from '@/locale'
import { app } from './appCallbacks'

/** A short message without an icon; nothing for an empty text. */
export function showToast(text: string | null | undefined) {
  if (text) uni.showToast({ title: text, icon: 'none' })
}

export interface ConfirmOptions {
  title?: string
  content: string
  confirmText?: string
  cancelText?: string
  /** The confirm button in the warning colour, for what can't be taken back. */
  danger?: boolean
}

const DANGER = '#C4382B'

const topPage = () => getCurrentPages().slice(-1)[0]

/** The question that stands there, the page that it belongs to, and who waits for the answer. */
let open: { page: unknown; settle: (answer?: boolean) => void } | undefined

/** The phone's own question; false when it is refused or can't be shown, and neither when its page was left meanwhile. */
export function askConfirm({ title = translate('kit.question'), content, confirmText, cancelText, danger }: ConfirmOptions): Promise<boolean | undefined> {
  const page = topPage()
  return new Promise(resolve => {
    const settle = (answer?: boolean) => {
      open = undefined
      resolve(topPage() === page ? answer : undefined)
    }
    open = { page, settle }
    uni.showModal({
      title,
      content,
      ...(confirmText ? { confirmText } : {}),
      ...(cancelText ? { cancelText } : {}),
      ...(danger ? { confirmColor: DANGER } : {}),
      success: ({ confirm }) => settle(confirm),
      fail: () => settle(false),
    })
  })
}

/** For every page that shows: a question goes with the page before. What a phone itself shows stays, and means nothing any more. */
export function leaveQuestion() {
  if (!open || open.page === topPage()) return
  open.settle()
  ;(uni as { hideModal?: () => void }).hideModal?.()
}

/** Nobody has read a text that is closed sooner: the tap was meant for what had been there before. */
const UNREAD_MS = 300

/** A text to be read at leisure, such as one that had no room in its place. */
export function showText(content: string, { title = '', closed }: { title?: string; closed?: () => void } = {}) {
  const show = (complete?: () => void) => void uni.showModal({ title, content, showCancel: false, complete })
  const since = Date.now()
  show(() => (Date.now() - since < UNREAD_MS ? show(closed) : closed?.()))
}

/** The phone's dialogs read colours as #rrggbb only. */
export const accentColor = () => /^#[\da-f]{6}/i.exec(app.accentColor())?.[0] ?? '#2F6DB5'
