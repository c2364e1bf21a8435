/*
 * Checks what pages do when the answer to a write is lost: whether they find out that it was done,
 * or let the member send it again. Each entry of writes tells how to set a page up, how to tap,
 * and what similar record exists beforehand. The shared tests open the page, break one request
 * with a 502, tap, wait until no request is underway, and judge by the request log, the toasts and
 * the dialogs. The log is emptied after the page has loaded, so what loading sends isn't counted.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { helpFriendHelpLaunch } from '@/addon/friend_help/api'
import { launchActions } from '@/addon/friend_help/launch'
import { launchStart } from '@/addon/friend_help/launchStart'
import { getPetAiDataSource, type PetAiApiSource } from '@/addon/pet_ai/api'
import { usePetPage } from '@/addon/pet_ai/components/usePetPage'
import { useHealthArchive } from '@/addon/pet_ai/pages/pet-life/healthArchive'
import { useMedicalRecords } from '@/addon/pet_ai/pages/pet-life/medicalRecords'
import { usePetRecords } from '@/addon/pet_ai/pages/pet-life/petRecords'
import { usePetForm } from '@/addon/pet_ai/pages/pet/usePetForm'
import { changedPintuanRefund, newPintuanRefund, pintuanRefunds } from '@/addon/pintuan/refunds'
import { changedSeckillRefund, newSeckillRefund, seckillRefunds } from '@/addon/seckill/refunds'
import { couponApi, createCouponTaking } from '@/addon/shop/coupon'
import { changedShopRefund, newShopRefund, shopRefunds } from '@/addon/shop/shopRefunds'
import { giftcardApi } from '@/addon/shop_giftcard/api'
import { addComment, getContentDetail } from '@/addon/sow_community/api'
import { useComments } from '@/addon/sow_community/components/comments/useComments'
import { useAddressForm } from '@/app/pages/member/useAddressForm'
import { holdsAll } from '@/hooks/lookFor'
import { useMemberStore } from '@/stores/member'
import { useSiteConfigStore } from '@/stores/siteConfig'
import { apiClient, path } from '@/utils/request'
import { areaNamed } from '../../demo/data/areas'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

// The chooser answers with one file at once, as no one is there to pick a photo; the rest of the
// module stays real.
vi.mock('@/platform/media', async original => ({ ...await original<object>(), openChooser: async () => [{ path: 'a' }] }))

type Page = Record<string, any> // eslint-disable-line @typescript-eslint/no-explicit-any

interface Write {
  /** Who is logged in. */
  member?: number
  /**
   * A function serves where part of the address has to be looked up first; it is called after the
   * older record was made.
   */
  url?: string | (() => Promise<string>)
  /** What sets the page up. */
  page: () => (() => Page) | Promise<() => Page>
  /** Sends it, as the member's tap does. */
  send: (page: Page) => unknown
  /** The request that does it; by default the first POST. */
  method?: string
  /**
   * Needed where other requests share the method, since both the broken request and the count go
   * by method and path.
   */
  path?: string
  /** Something like it that is there already. */
  older?: () => unknown
}

const screen = (load: () => Promise<typeof import('*.vue?script.ts')>, props = {}) => async () => {
  const { default: { setup } } = await load()
  return () => setup(props, { expose() {}, emit() {} })
}

/**
 * Shop, flash sale and group buying share one form page; just the two props differ.
 */
const refund = (refunds: object, form: object) => ({
  page: screen(() => import('@/kits/refund/RefundFormPage.vue?script.ts'), { refunds, form }),
  send: ({ page }: Page) => page.submit(Object.assign(page.entries, { reason: '质量问题' })),
})

/** Something about 豆豆. */
const ofPet = (setup: (page: ReturnType<typeof usePetPage>) => Page) => () => () => setup(usePetPage())

/**
 * The name and the ids belong to the same district, so a record can be compared by either.
 */
const area = (district: string) => ({ area: `浙江省杭州市${district}`, ...areaNamed('浙江省', '杭州市', district) })
const address = { name: '米米', mobile: '13700001111', address: '榆荫路20号', ...area('临平区') }
const payee = { account_type: 'bank', realname: '米米', bank_name: '招商银行', account_no: '6214830212340000' }
const pet = { name: '米粒', species: 'cat', breedCode: 'tabby', breedDisplayName: '狸花猫', birthDate: '2024-05-01', weightKg: 3.2 } as const
const comment = { content_id: 15, comment_content: '太可爱了', level: 0, reply_member_id: 0 }
const source = getPetAiDataSource() as PetAiApiSource

const writes: Record<string, Write> = {
  'a new address': {
    member: 3,
    page: () => useAddressForm,
    send: ({ form, save }) => save(Object.assign(form.entries, address)),
    // Differs from the new address in its district alone, so a match on name, number and street
    // would take the wrong one for it.
    older: () => apiClient.post(path`member/address`, { ...address, ...area('西湖区') }),
  },
  'a new payee': {
    url: '/?type=bank',
    page: screen(() => import('@/app/pages/member/account_edit.vue?script.ts')),
    send: ({ form }) => form.submit(Object.assign(form.entries, payee)),
    // The same account under another name: the account number alone doesn't prove that the new
    // payee was saved.
    older: () => apiClient.post(path`member/cashout_account`, { ...payee, realname: '米来' }),
  },
  'the end of a payee': {
    url: '/?id=51',
    page: screen(() => import('@/app/pages/member/account_edit.vue?script.ts')),
    send: ({ remove }) => remove(),
    method: 'DELETE',
  },
  'a new pet': {
    page: () => usePetForm,
    send: ({ form }) => form.submit(Object.assign(form.entries, pet)),
    // Same name, birthday and weight but another breed, so the breed has to be compared as well.
    older: () => source.addPet({ ...pet, breedCode: 'ragdoll', breedDisplayName: '布偶猫' }),
  },
  'the end of a pet': {
    url: '/?pet_id=2',
    page: () => usePetForm,
    send: ({ remove }) => remove(),
    method: 'DELETE',
  },
  'a phone number': {
    member: 3,
    page: screen(() => import('@/app/pages/auth/bind.vue?script.ts')),
    async send({ form, send }) {
      const mobile = '13700002222'
      // Binding needs the key of a code that was sent. This request is a POST, so with PUT as the
      // method of the entry it is neither broken nor counted.
      const { data } = await apiClient.post<{ key: string }>(path`send/mobile/bind_mobile`, { mobile, captcha_code: '8264' })
      return send(Object.assign(form, { mobile, mobile_code: '1234', mobile_key: data.key }))
    },
    method: 'PUT',
  },
  'a referrer': {
    member: 3,
    page: screen(() => import('@/components/sheet/BindReferral.vue?script.ts')),
    send({ code, submit }) {
      code.value = 'lys01'
      return submit()
    },
  },
  'the sign-in of a day': {
    page: screen(() => import('@/app/pages/member/sign_in.vue?script.ts')),
    send: ({ press }) => press(),
  },
  'a code that was used before': {
    member: 2,
    url: '/?code=8890021358',
    page: screen(() => import('@/app/pages/verify/verify.vue?script.ts')),
    send: ({ confirm }) => confirm(),
    // The code has been used once already, so a use on record doesn't prove that this one went
    // through.
    older: () => apiClient.post(path`verify/8890021358`),
  },
  'a review': {
    url: '/?order_id=7',
    page: screen(() => import('@/addon/shop/pages/evaluate/order_evaluate.vue?script.ts')),
    send({ page }) {
      page.entries.reviews[0].content = '猫很喜欢'
      return page.submit()
    },
  },
  'an invoice': {
    url: '/?order_ids=[7]',
    // What the page asks for its sum is sent, too.
    path: 'shop/order/invoice/apply',
    page: screen(() => import('@/addon/shop/pages/invoice/InvoiceFormPage.vue?script.ts')),
    send: ({ page }) => page.submit(Object.assign(page.entries, { header_name: '林小满' })),
  },
  'a refund of the shop': { url: '/?order_id=4&order_goods_id=451', ...refund(shopRefunds, newShopRefund) },
  'a changed refund of the shop': { url: '/?order_refund_no=202501080003', ...refund(shopRefunds, changedShopRefund), method: 'PUT' },
  'the parcel with the goods of a refund': {
    url: '/?order_refund_no=202501080001',
    page: screen(() => import('@/addon/shop/pages/refund/ReturnShipment.vue?script.ts')),
    send: ({ page }) => page.submit(Object.assign(page.entries, { express_company: '迅达速递', express_number: 'XD1' })),
  },
  'a refund of a flash sale': { url: '/?order_id=4003', ...refund(seckillRefunds, newSeckillRefund) },
  'a changed refund of a flash sale': { url: '/?order_id=4005', ...refund(seckillRefunds, changedSeckillRefund), method: 'PUT' },
  'a refund of group buying': {
    async url() {
      // The order number isn't fixed here, so it is read from the list. The id is turned into a
      // number first, as the comparison is strict.
      const { data } = (await apiClient.getPage<{ order_id: number; order_no: string }>(path`pintuan/order/list`, { limit: 50 })).data
      return `/?order_id=2004&order_no=${data.find(({ order_id }) => Number(order_id) === 2004)!.order_no}`
    },
    ...refund(pintuanRefunds, newPintuanRefund),
  },
  'a changed refund of group buying': { url: '/?order_refund_no=PT20250108001', ...refund(pintuanRefunds, changedPintuanRefund), method: 'PUT' },
  'another one of a coupon': {
    member: 3,
    page: () => () => ({ ...createCouponTaking() }),
    send: async ({ run }) => run((await couponApi.getCouponDetail(3)).data),
    // The member already holds one of this coupon, so holding it isn't proof: there has to be one
    // more than before.
    older: () => couponApi.receiveCoupon({ coupon_id: 3, number: 1 }),
  },
  'another coupon for a friend': {
    page: screen(() => import('@/addon/xk_transfer/pages/transfer/coupon.vue?script.ts')),
    // The giving itself is a GET, so the entry names its path, too; otherwise reads would be
    // broken and counted with it.
    async send({ coupons, choose, transfer }) {
      choose(coupons.value[0].id)
      Object.assign(transfer.form, { to_account: 'zhouyi', password: '123456' })
      await transfer.confirm()
      await transfer.give()
    },
    method: 'GET',
    path: 'xk_transfer/transfer_coupon',
  },
  'a launch beside an older one': {
    page: () => () => ({ ...launchStart }),
    send: ({ run }) => run({ friend_help_id: 9, goods_id: 7, sku_id: 70_702, former: 109 }),
  },
  'help for a friend': {
    page: () => () => ({ help: launchActions({ popup: {} as never, invite() {} }).find(({ key }) => key === 'help') }),
    // A rejection is swallowed because the test judges by the log and the toasts, not by the
    // promise.
    send: ({ help }) => help.run({ id: 101, friend_help_id: 1, status: 'process' }).catch(() => {}),
    // Help given to another launch, which must not pass for help with launch 101.
    older: () => helpFriendHelpLaunch({ friend_help_id: 2, launch_id: 102 }),
  },
  'a signed agreement': {
    page: screen(() => import('@/addon/shop_fenxiao/components/AgreementDialog.vue?script.ts')),
    send({ agreed, sign }) {
      agreed.value = true
      return sign()
    },
  },
  'an application of a distributor': {
    member: 2,
    page: screen(() => import('@/addon/shop_fenxiao/pages/apply.vue?script.ts')),
    send: ({ apply }) => apply(),
  },
  'another card of a gift': {
    url: '/?give_id=5001',
    page: screen(() => import('@/addon/shop_giftcard/pages/receive_info.vue?script.ts')),
    send: ({ receive }) => receive(),
    // The same gift was received once before, so the card already there must not be mistaken for
    // the new one.
    older: () => giftcardApi.receiveGiftcard({ give_id: '5001' }),
  },
  'the value of a card': {
    url: '/?card_id=1004',
    page: screen(() => import('@/addon/shop_giftcard/pages/use_card.vue?script.ts')),
    send: ({ redeem }) => redeem(),
  },
  'a comment': {
    page: () => {
      // The post is fetched before the page is set up, so that useComments can be called
      // synchronously.
      const post = getContentDetail(comment.content_id)
      return post.then(found => () => useComments(() => found!, { inSheet: true, hint: '', question: '' }))
    },
    send: comments => comments.send(Object.assign(comments, { text: comment.comment_content })),
    // Word for word the same comment: its text can't show whether the lost one arrived.
    older: () => addComment(comment),
  },
  'a post': {
    page: screen(() => import('@/addon/sow_community/pages/create.vue?script.ts')),
    send: ({ form }) => form.submit(Object.assign(form.entries, { pictures: ['upload/mine/1.png'], text: '猫很喜欢', category: { category_id: 1, category_name: '' } })),
    // The same text and category with another picture, so the picture has to tell the two posts
    // apart.
    older: () => apiClient.post(path`sow_community/content`, { content: '猫很喜欢', content_image: 'upload/mine/2.png', category_id: 1 }),
  },
  'how fat a pet is, as before': {
    page: ofPet(useHealthArchive),
    send: ({ assess }) => assess(5),
  },
  'photos of what a vet wrote': {
    page: ofPet(useMedicalRecords),
    async send(medical) {
      // The second test sends twice. After the first failure the chosen photos may still await
      // confirmation, and then they aren't chosen again.
      if (!medical.confirming) await medical.choose()
      return medical.save()
    },
    older: () => source.saveMedicalRecordDraft(1, ['upload/before.png']),
  },
  'the end of a medical record': { page: ofPet(useMedicalRecords), send: medical => medical.remove(medical.records.value[0]), method: 'DELETE' },
  'a confirmed memory': { page: ofPet(usePetRecords), send: ({ confirm, records }) => confirm(records.value.candidates[0]) },
  'a rejected memory': { page: ofPet(usePetRecords), send: ({ reject, records }) => reject(records.value.candidates[0]) },
  'a forgotten memory': { page: ofPet(usePetRecords), send: ({ forget, records }) => forget(records.value.memories[0]), method: 'DELETE' },
  'a reminder that is done': { page: ofPet(usePetRecords), send: ({ complete, records }) => complete(records.value.reminders[0]), method: 'PUT' },
}

/**
 * Requests sent but not yet complete; idle waits for this to come back to 0.
 */
let underway = 0
beforeEach(() => {
  const { request } = uni
  // The count goes up before the request leaves and down on complete, which follows success and
  // failure alike, so a broken request can't keep idle waiting.
  uni.request = ((options: UniNamespace.RequestOptions) => {
    underway++
    return request({ ...options, complete: () => void underway-- })
  }) as typeof request
  vi.spyOn(source, 'uploadMedicalImage').mockResolvedValue('upload/a.png')
  useSiteConfigStore().setLogin({ agreement_show: 0 })
  // Dialogs are confirmed by default, so that a page which asks first, such as before a removal,
  // goes on to send.
  phone.answers.showModal = { confirm: true }
  phone.answers.getImageInfo = { width: 800, height: 600 }
  // Vitest runs the returned function after the test. Without it each test would wrap the wrapper
  // of the one before.
  return () => { uni.request = request }
})

async function idle() {
  // Five turns of the event loop let an answer be handled and start a follow-up request, such as
  // the look whether a write was done; if one is underway, it waits again. This relies on real
  // timers.
  do for (let turn = 0; turn < 5; turn++) await new Promise(setImmediate)
  while (underway)
}

async function open({ member = 1, url = '/', page: load, older }: Write) {
  // The login comes first, as the older record has to belong to the same member. That record is
  // made before the page loads, so that the page can know it from the start.
  await useMemberStore().setToken(`member-${member}-test`)
  await older?.()
  uni.navigateTo({ url: typeof url === 'string' ? url : await url() })
  const { page, fire } = openPage(await load())
  fire('onLoad', phone.pages.at(-1)!.options)
  fire('onShow')
  await idle()
  // Emptied last, so that neither loading nor the older record counts as part of the tap.
  phone.calls.length = 0
  shop.clearLog()
  return page
}

/** What came of it: how often it was sent, and what the member was told and asked. */
function ended({ method = 'POST', path }: Write) {
  // Without a path in the entry, all requests of the method are taken, and the first one decides
  // below which path counts.
  const tried = shop.log().filter(request => request.method === method && (!path || request.path === path))
  // With nothing tried, the filter has nothing to visit and gives 0, so the first entry is never
  // read from an empty list.
  return {
    sent: tried.filter(request => request.path === tried[0]!.path).length,
    found: phone.toasts().includes('已确认成功'),
    asked: phone.asked('showModal').some(({ content }) => String(content).startsWith('上次没有收到结果')),
  }
}

describe.each(Object.entries(writes))('%s', (_, write) => {
  const { method = 'POST', path = '*' } = write
  // With done the shop carries the request out and just the answer is lost; without it nothing
  // happens there. The page gets the same empty 502 either way, and times limits it to one
  // request.
  const loseOne = (done: boolean) => shop.trouble({ path, method, done, text: '', status: 502, times: 1 })
  const send = async (page: Page) => {
    await write.send(page)
    await idle()
  }

  it('that was done without an answer is found', async () => {
    const page = await open(write)
    // Set after opening, so that the one failure isn't spent on a request of the page's loading.
    loseOne(true)
    await send(page)
    expect(ended(write)).toEqual({ sent: 1, found: true, asked: false })
  })

  it('that never arrived isn\'t taken for done, and goes out with the next tap', async () => {
    const page = await open(write)
    loseOne(false)
    await send(page)
    // Here the similar older record matters: a page that compares too loosely would report success
    // for something that never arrived.
    expect(ended(write)).toEqual({ sent: 1, found: false, asked: false })
    await send(page)
    // The log isn't emptied between the taps, so 2 means one more request. No question is asked,
    // as the first look already showed that nothing was saved.
    expect(ended(write)).toEqual({ sent: 2, found: false, asked: false })
  })
})

it('a pet that was changed since isn\'t added beside the one that may be there: the member looks at all of them first', async () => {
  const write = writes['a new pet']!
  const page = await open(write)
  // Both the answer and the list that would show the new pet are lost, so the page can't tell
  // whether the pet exists.
  shop.trouble({ path: 'pet/pet', method: 'POST', done: true, text: '', status: 502, times: 1 }, { path: 'pet/pet/list', text: '', status: 502, times: 1 })
  await write.send(page)
  phone.answers.showModal = { confirm: false }
  // The weight goes from 3.2 to 3.5, so this is no plain repeat of the lost request. Sending it
  // could leave two pets; the count has to stay at 1 and the member is led to the list instead.
  await page.form.submit(Object.assign(page.form.entries, { weightKg: 3.5 }))
  expect(ended(write)).toEqual({ sent: 1, found: false, asked: true })
  expect(phone.asked('navigateTo')).toMatchObject([{ url: '/addon/pet_ai/pages/pet-life/index' }])
})

// Numbers match their text, and coordinates match within rounding: 30.2871004 fits 30.287100, but
// 30.2884 is 0.0013 off. An empty or zero value that was sent is no obstacle when the record has
// something else or lacks the field. A leading zero counts, so '0138' isn't '138', and a missing
// image means that the record is another one.
it.each<[boolean, object, object]>([
  [true, { district_id: '330113', lat: '30.287100', bank: null }, { district_id: 330113, lat: 30.2871004, bank: '' }],
  [true, { name: '米米', region: '临平区' }, { name: '米米', region: '', is_default: 0 }],
  [false, { account_no: '0138' }, { account_no: '138' }],
  [false, { lat: '30.2871' }, { lat: 30.2884 }],
  [false, {}, { image: 'upload/a.png' }],
])('whether (%s) the record %j has all of %j', (has, record, sent) => {
  expect(holdsAll(record, sent)).toBe(has)
})
