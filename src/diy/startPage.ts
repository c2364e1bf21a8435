import type { DiyPageInfo } from '@/diy/design'

const bare = (path: string) => path.split('?')[0]!.replace(/^\/|\/$/g, '')

/** The page that a design without content leads to; empty when it has content, or leads to the page that is shown. */
export function getStartPage({ value, page }: Partial<DiyPageInfo>, route: string): string {
  return !value && page && bare(page) !== bare(route) ? page : ''
}
