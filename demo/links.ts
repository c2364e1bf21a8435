import { pages } from '../src/pages.json'

export interface Link { name: string, url: string }

const paths = new Set(pages.map(page => `/${page.path}`))

/** Whether the app has this page. Designs and tab bars name only such pages. */
export const opens = ({ url }: { url: string }) => paths.has(url.split('?')[0]!)

/** A link of the page builder; the empty record, which leads nowhere, when the app lacks the page. */
export const link = (name: string, url: string): Link | Record<string, never> => opens({ url }) ? { name, url } : {}
