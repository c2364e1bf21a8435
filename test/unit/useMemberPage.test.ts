/*
 * Shows a members' page to guests and to different members, and checks when it opens and when it
 * leads to the login. openMemberPage() fires onLoad before onShow, because the query from the
 * first is what the open callback gets. On the way to the login the page leaves its address and
 * parameters in storage, which is how the member finds back.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useMemberPage } from '@/hooks/useMemberPage'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { phone, shop } from './support/phone'

const PAGE = '/addon/pet_ai/pages/pet/index'
const login = (id: number) => useMemberStore().setToken(`member-${id}-test`)

const openMemberPage = (...given: Parameters<typeof useMemberPage>) => {
  uni.navigateTo({ url: `${PAGE}?pet_id=1` })
  const { fire } = openPage(() => useMemberPage(...given))
  fire('onLoad', { pet_id: '1' })
  fire('onShow')
  return fire
}

describe('a page for members', () => {
  it('opens anew for somebody else who logged in above it, and for nobody else', async () => {
    await login(1)
    const open = vi.fn()
    const fire = openMemberPage(open)
    // Each round covers the page, swaps the login and shows it again. The result is the total of
    // openings, so 1, 2, 2 means that just the change from member 1 to 2 opened it anew.
    const shownTo = async (id: number) => {
      fire('onHide')
      useMemberStore().logout()
      await login(id)
      fire('onShow')
      await new Promise(setImmediate)
      return open.mock.calls.length
    }
    expect([await shownTo(1), await shownTo(2), await shownTo(2)]).toEqual([1, 2, 2])
    expect(open).toHaveBeenLastCalledWith({ pet_id: '1' })
    // The server hasn't told who has logged in.
    shop.trouble({ path: 'member/member', status: 500, text: 'busy' })
    expect(await shownTo(1)).toBe(3)
  })

  describe('leads to the login', () => {
    beforeEach(() => void vi.useFakeTimers())

    it('a guest, and back when they won\'t', () => {
      const fire = openMemberPage()
      vi.runAllTimers()
      expect(phone.pages.map(({ route }) => route).slice(-2)).toEqual([PAGE.slice(1), 'app/pages/auth/index'])
      expect(phone.storage.get('loginBack')).toEqual({ url: PAGE, param: { pet_id: '1' } })
      uni.navigateBack()
      // Coming back still a guest closes this page too, leaving the one below it.
      fire('onShow')
      expect(phone.pages).toHaveLength(1)
    })

    it('a member whose login ends on it, with what is unsaved', async () => {
      await login(1)
      openMemberPage(undefined, () => ({ draft: '豆豆' }))
      useMemberStore().logout()
      await vi.runAllTimersAsync()
      expect(phone.pages.at(-1)?.route).toBe('app/pages/auth/index')
      // What the second callback returns takes the query's place: pet_id isn't in it.
      expect(phone.storage.get('loginBack')).toEqual({ url: PAGE, param: { draft: '豆豆' } })
    })
  })
})
