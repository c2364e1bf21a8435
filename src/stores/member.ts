import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { app } from '@/utils/appCallbacks'
import { appEnv } from '@/utils/env'
import { handOver, newcomer, recordOwner, wipeMemberRecords, wipeNewcomers } from '@/utils/memberRecord'
import { apiClient, path, isRefusal, type ApiResponse, type RequestOptions } from '@/utils/request'
import { showToast } from '@/utils/toast'
import { forgetWechatIdentity } from '@/utils/wechatIdentity'

export interface MemberProfile {
  member_id: number | string
  nickname?: string
  headimg?: string
  /** Empty while no number is bound. */
  mobile?: string
  sex_name?: string
  birthday?: string
  /** What can only be spent, and what can also be cashed out. */
  balance?: number | string
  money?: number | string
  point?: number | string
  commission?: number | string
  /** Commission that was earned in all, and what is on its way out. */
  commission_get?: number | string
  commission_cash_outing?: number | string
  /** The `level_id` of the member's level, and the points that lead to the next one. */
  member_level?: number | string
  growth?: number | string
  wx_openid?: string
  form_id?: number | string
  form_record_id?: number | string
}

/** All that a member can pay with, whether or not it can be cashed out. */
export const wholeBalance = ({ balance = 0, money = 0 }: MemberProfile) => Number(balance) + Number(money)

export interface MemberLevel {
  level_id?: number | string
  level_name?: string
  /** Points of growth from which it begins. */
  growth?: number | string
}

/** What the phone-number button of WeChat reports. */
export interface PhoneNumberEvent {
  detail: { errMsg?: string; errno?: number; code?: string }
}

const { REQUEST_STORAGE_TOKEN_KEY } = appEnv

/** All that the phone keeps of a login. */
const LOGIN_KEYS = [
  REQUEST_STORAGE_TOKEN_KEY,
  'wap_member_info',
  'isBindMobile',
  'wap_member_mobile',
  'wap_member_id',
  'wap_member_not_control_mobile',
]

export const fetchMemberInfo = (options?: RequestOptions) => apiClient.get<MemberProfile>(path`member/member`, {}, options)

/** Binds a phone number to the logged-in member, and the friend who brought them, when one is known. */
export function bindMemberMobile(data: { mobile_code?: string } & Record<string, unknown>): Promise<ApiResponse> {
  const pid = uni.getStorageSync('pid')
  return apiClient.put(path`member/mobile`, pid ? { ...data, pid } : data, { showErrorMessage: true })
}

export const useMemberStore = defineStore('member', () => {
  const token = ref<string>(uni.getStorageSync(REQUEST_STORAGE_TOKEN_KEY) || '')
  const info = ref<MemberProfile | null>(null)
  const levelList = ref<MemberLevel[] | null>(null)

  /** The last read of the member has failed. */
  const isOutdated = ref(false)
  /** The member for what they hold: nothing while it may have changed since it was read. */
  const holdings = computed(() => (isOutdated.value ? null : info.value))

  wipeNewcomers()
  let identityVersion = 0
  let openRead: { token: string; result: Promise<boolean> } | null = null

  /** Rises with every new token and every logout, so that late answers can tell whose they were. */
  const getIdentityVersion = () => identityVersion

  function setToken(newToken: string, onRead?: () => void) {
    if (newToken !== token.value) {
      identityVersion++
      info.value = null
      openRead = null
      // It names whoever was logged in before.
      uni.removeStorageSync('wap_member_id')
      forgetWechatIdentity()
    }
    token.value = newToken
    uni.setStorageSync(REQUEST_STORAGE_TOKEN_KEY, newToken)
    handOver('', recordOwner())
    return getMemberInfo(onRead)
  }

  /**
   * Reads the member; nothing without a login. True (after the callback) when the record of this same login came.
   * Callers that come while a read is open share it; `force` asks anew, says nothing of a failure and never ends the login.
   */
  function getMemberInfo(onRead?: (() => void) | null, force = false): Promise<boolean> | undefined {
    if (!token.value) return undefined
    const version = identityVersion
    const read = !force && openRead?.token === token.value ? openRead : startRead(force)
    return read.result.then(came => {
      const holds = came && token.value === read.token && identityVersion === version && info.value !== null
      if (holds) onRead?.()
      return holds
    })
  }

  function startRead(force: boolean) {
    const read = { token: token.value, result: Promise.resolve(false) }
    const isCurrent = () => token.value === read.token && openRead === read
    openRead = read
    read.result = fetchMemberInfo({ login: app.login(), silentFailure: force })
      .then(({ data }) => {
        // However late it is known whose login this was: what was typed under it is theirs.
        if (data?.member_id) handOver(newcomer(read.token), String(data.member_id))
        if (!isCurrent()) return false
        isOutdated.value = !data
        if (!data) {
          if (!force) logout()
          return false
        }
        info.value = data
        keepMember(data)
        return true
      })
      .catch((failure: unknown) => {
        if (!isCurrent()) return false
        isOutdated.value = true
        if (!force && endsLogin(failure)) logout()
        return false
      })
      .finally(() => {
        if (openRead === read) openRead = null
      })
    return read
  }

  /**
   * Ends the login on this phone at once and tells the server. `goHome` is for members who want to go: it also wipes what
   * the phone keeps for them.
   */
  function logout(goHome = false) {
    if (!token.value) return
    const oldToken = token.value
    if (goHome) wipeMemberRecords()
    identityVersion++
    openRead = null
    token.value = ''
    info.value = null
    uni.setStorageSync('autoLoginLock', true)
    // In another tab somebody may have logged in since.
    if (uni.getStorageSync(REQUEST_STORAGE_TOKEN_KEY) === oldToken) LOGIN_KEYS.forEach(key => uni.removeStorageSync(key))
    forgetWechatIdentity()
    app.loggedOut(goHome, apiClient.put(path`auth/logout`, {}, { authToken: oldToken, silentFailure: true }).catch(() => {}))
  }

  function bindMobile({ detail }: PhoneNumberEvent) {
    if (detail.errMsg === 'getPhoneNumber:ok') {
      uni.showLoading({ title: '' })
      bindMemberMobile({ mobile_code: detail.code }).then(
        () => {
          uni.hideLoading()
          getMemberInfo()
        },
        () => setTimeout(() => uni.hideLoading(), 2000),
      )
    }
    if (detail.errno === 104) showToast('用户未授权隐私权限')
    if (detail.errMsg === 'getPhoneNumber:fail user deny') showToast('用户拒绝获取手机号码')
  }

  return { token, info, holdings, levelList, getIdentityVersion, setToken, getMemberInfo, logout, bindMobile }
})

function keepMember(member: MemberProfile) {
  uni.setStorageSync('wap_member_info', member)
  uni.setStorageSync('wap_member_id', member.member_id)
  if (member.mobile) {
    uni.removeStorageSync('isBindMobile')
    uni.setStorageSync('wap_member_mobile', member.mobile)
  }
}

/** Only a no about the member ends a login: a lost answer, a fault of the server or a closed site say nothing about it. */
const endsLogin = (failure: unknown) => isRefusal(failure) && ![402, 403].includes((failure as ApiResponse).code)
