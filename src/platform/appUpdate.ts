import { inBrowser, onHarmony } from './build'

/** Downloads a package; `tell` gets the percentage so far. */
export const downloadPackage = (url: string, tell: (progress: number) => void = () => {}) =>
  new Promise<{ status: number; path: string }>((resolve, reject) => {
    const task = uni.downloadFile({
      url,
      success: ({ statusCode, tempFilePath }) => resolve({ status: statusCode, path: tempFilePath }),
      fail: reject,
    })
    task.onProgressUpdate(({ progress }) => tell(progress))
  })

/** Installs a downloaded package over this app. A browser has nothing to install: it reads the newest app when it restarts. */
export const installPackage = async (path: string): Promise<void> => {
  if (inBrowser()) return
  if (onHarmony()) throw new Error('请到应用市场更新')
  await new Promise((resolve, reject) => plus.runtime.install(path, { force: true }, resolve, reject))
}

export const restartApp = () => (inBrowser() ? location.reload() : plus.runtime.restart())

/** Opens an address outside of the app: the app market, or the browser. False where the phone has no way to. */
export const openOutside = (url: string): boolean => {
  if (onHarmony()) return false
  if (inBrowser()) window.open(url, '_blank')
  else plus.runtime.openURL(url)
  return true
}
