import { defineStore } from 'pinia'
import { ref } from 'vue'
import { apiClient, path } from '@/utils/request'
import { readCurrentTheme, type ThemeColors } from '@/utils/storedTheme'

export interface LoginConfig {
  /** Login by name and password, and by phone number: on unless 0. */
  is_username: number | string
  is_mobile: number | string
  is_auth_register: number
  is_force_access_user_info: number
  is_bind_mobile: number
  agreement_show: number
  /** 1: the phone's own number may log in with one tap. */
  is_univerify: number | string
  wechat_error: string
  bg_url: string
  logo: string
  desc: string
}

/** A bottom bar as the site designed it for one module. */
export interface TabbarDesign {
  key: string
  info?: { type?: string }
  items?: TabbarItem[]
}

export interface TabbarItem {
  text?: string
  icon?: string
  icon_active?: string
  url?: string
}

/** Before the site has answered no way of logging in is known to be on, and nobody does so without consent. */
const noLogin = (): LoginConfig => ({
  is_username: 0,
  is_mobile: 0,
  is_auth_register: 0,
  is_force_access_user_info: 0,
  is_bind_mobile: 0,
  agreement_show: 1,
  is_univerify: 0,
  wechat_error: '',
  bg_url: '',
  logo: '',
  desc: '',
})

export const useSiteConfigStore = defineStore('siteConfig', () => {
  const login = ref(noLogin())
  const tabbarList = ref<TabbarDesign[]>([])
  /** Module of the page that is shown, "app" for the core pages. */
  const addon = ref('app')
  const themeColor = ref<ThemeColors | ''>(readCurrentTheme() ?? '')

  function setLogin(config: Partial<Record<keyof LoginConfig, unknown>>) {
    login.value = readLoginConfig(config, login.value)
  }

  /** Asks the server for the ways of logging in; keeps the known ones when it doesn't answer. */
  async function getLoginConfig() {
    try {
      const { data } = await apiClient.get<Partial<LoginConfig>>(path`login/config`)
      if (data) setLogin(data)
    } catch {
      // The request client has told the member.
    }
  }

  /** Style variables for the root element of a page. */
  const getThemeColor = (): ThemeColors => themeColor.value || {}

  return { login, tabbarList, addon, themeColor, setLogin, getLoginConfig, getThemeColor }
})

function readLoginConfig(config: Partial<Record<keyof LoginConfig, unknown>>, known: LoginConfig): LoginConfig {
  const number = (key: keyof LoginConfig) => parseInt(String(config[key] ?? known[key]), 10) || 0
  const text = (key: keyof LoginConfig) => String(config[key] ?? known[key])
  const received = (key: 'is_username' | 'is_mobile' | 'is_univerify') => (config[key] as number | string) ?? known[key]
  return {
    is_username: received('is_username'),
    is_mobile: received('is_mobile'),
    is_univerify: received('is_univerify'),
    is_auth_register: number('is_auth_register'),
    is_force_access_user_info: number('is_force_access_user_info'),
    is_bind_mobile: number('is_bind_mobile'),
    agreement_show: number('agreement_show'),
    wechat_error: text('wechat_error'),
    bg_url: text('bg_url'),
    logo: text('logo'),
    desc: text('desc'),
  }
}

/** The designs as a list; the server may send them as a record by module. */
export function readTabbarList(list: unknown): TabbarDesign[] {
  if (typeof list !== 'object' || list === null) return []
  if (Array.isArray(list)) return list
  return Object.entries(list).map(([key, design]) => ({ key, ...design }))
}
