/** The address that a page was asked to show; only web pages are opened. */
export function readWebAddress(src = ''): string {
  try {
    const address = decodeURIComponent(src)
    return /^https?:\/\//i.test(address) ? address : ''
  } catch {
    return ''
  }
}
