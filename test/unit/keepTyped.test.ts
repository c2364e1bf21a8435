/*
 * Follows one typed field through logins and logouts of two members. The text survives a token
 * change and a member request without an answer, is emptied at logout, and returns when its writer
 * logs in again.
 */
import { nextTick, reactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { keepTyped } from '@/hooks/keepTyped'
import { useMemberStore } from '@/stores/member'
import { openPage } from './support/framework'
import { shop } from './support/phone'

it('what stands in the fields outlasts every step of a login, for its writer alone', async () => {
  const member = useMemberStore()
  const ended = vi.fn()
  const { page: typed } = openPage(() => {
    const typed = reactive({ to: '', number: '' })
    keepTyped(() => 'transfer', typed, ended)
    return typed
  })
  const after = async (step: unknown) => {
    await step
    // Vue runs watchers after the change, so the field is read one tick later.
    await nextTick()
    return typed.to
  }
  typed.to = 'zhouyi'
  shop.trouble({ path: 'member/member', noAnswer: true, times: 1 })
  expect(await after(member.setToken('member-1-a'))).toBe('zhouyi')
  typed.to = 'mimi'
  expect(await after(member.getMemberInfo())).toBe('mimi')
  expect([await after(member.logout()), ended.mock.calls.length]).toEqual(['', 1])
  // Member 2 finds the field empty, though mimi is still kept for member 1.
  expect(await after(member.setToken('member-2-b'))).toBe('')
  member.logout()
  expect(await after(member.setToken('member-1-c'))).toBe('mimi')
})
