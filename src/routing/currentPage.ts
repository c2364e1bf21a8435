import { useMemberStore } from '@/stores/member'

/** A page's load options as the framework hands them over: decoded, and all of them texts. */
export type LoadQuery = Record<string, string>

interface OpenPage { route?: string; options?: LoadQuery }

export const getPageStack = () => getCurrentPages() as unknown as OpenPage[]

export const getTopPage = (): OpenPage | undefined => getPageStack().slice(-1)[0]

/** Marks the page on top. The answer tells whether it still is: nobody who has gone back meanwhile is led on from it. */
export function markPage(): () => boolean {
  const page = getTopPage()
  return () => getTopPage() === page
}

/** Route of the page on top, without a leading "/"; empty while no page is open. */
export const getCurrentRoute = (): string => getTopPage()?.route ?? ''

export function getCurrentPage(): { path: string; params: LoadQuery } {
  const page = getTopPage()
  return { path: `/${page?.route ?? ''}`, params: { ...page?.options } }
}

/** The login token; empty for a guest. */
export const getToken = (): string => useMemberStore().token
