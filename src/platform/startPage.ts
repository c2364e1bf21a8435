import { inBrowser } from './build'

/** The answer to a request that the browser's start page sent while the app's code was still on its way (index.html). */
export const homeDesign = <T>(): Promise<T> | undefined => (inBrowser() ? (globalThis as { homeDesign?: Promise<T> }).homeDesign : undefined)
