/*
 * Opens one of the two promotion pages for a member and checks what it shows and where it leads.
 * The token decides who is asking: member 1 is a distributor and belongs on index, member 2 on
 * apply. The content reader is a spy, so a test can also tell that content wasn't asked for.
 */
import { expect, it, vi } from 'vitest'
import { usePromotionPage } from '@/addon/shop_fenxiao/components/usePromotionPage'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const settled = (check: () => unknown) => vi.waitFor(check, { timeout: 2000, interval: 5 })

function open(member: number, side: 'index' | 'apply') {
  useMemberStore().setToken(`member-${member}-x`)
  const read = vi.fn(async () => ({ text: 'content' }))
  const opened = openPage(() => usePromotionPage(side, read))
  opened.fire('onLoad', {})
  opened.fire('onShow')
  return { ...opened, read }
}
const led = () => phone.asked('redirectTo').map(({ url }) => url)

it.each([
  ['a distributor', 1, 'index', 'apply'],
  ['another member', 2, 'apply', 'index'],
] as const)('%s has a page of their own, and is led there', async (_, member, own, other) => {
  const right = open(member, own)
  await settled(() => expect(right.page.value).toEqual({ content: { text: 'content' } }))
  const wrong = open(member, other)
  // Both pages are open by now, so a single redirect also proves that the right page led nowhere.
  await settled(() => expect(led()).toEqual([`/addon/shop_fenxiao/pages/${own}`]))
  expect(wrong.read).not.toHaveBeenCalled()
})

// Only an explicit '0' turns promotion off. A silent config leaves it on, and one that can't be
// read shows a failure in place of either.
it.each<[string, unknown, object | undefined]>([
  ['the site says so', { fenxiao_config: { is_fenxiao: '0' } }, { off: true }],
  ['it says nothing about it', {}, { content: { text: 'content' } }],
  ['it can\'t be read', undefined, undefined],
])('promotion is off only when the server tells: %s', async (_, data, shown) => {
  shop.trouble(data ? { path: 'shop_fenxiao/config', data } : { path: 'shop_fenxiao/config', noAnswer: true })
  const { page } = open(1, 'index')
  await settled(() => expect([page.value, page.failed]).toEqual([shown, !shown]))
})

it('shows another member nothing of the one before', async () => {
  const { page } = open(1, 'index')
  await settled(() => expect(page.value).toBeDefined())
  useMemberStore().setToken('member-2-x')
  // Checked in the same step as the new token, before any answer for the second member can arrive.
  expect(page.value).toBeUndefined()
  await settled(() => expect(led()).toEqual(['/addon/shop_fenxiao/pages/apply']))
})

it('leads on only while the page is on top', async () => {
  // The delay lets onHide come before the answer. The page then knows the right side but holds the
  // redirect back until onShow.
  shop.trouble({ path: 'shop_fenxiao/fenxiao_member', late: 30 })
  const { page, fire } = open(2, 'index')
  fire('onHide')
  await settled(() => expect(page.value).toEqual({ side: 'apply' }))
  expect(led()).toEqual([])
  fire('onShow')
  await settled(() => expect(led()).toHaveLength(1))
})
