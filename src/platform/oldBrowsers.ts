/** What the app uses and browsers before Chrome 73 lack. iPhones have had it since iOS 13, and on phones the app's code runs in an engine of its own. */
const missing: [object, string, unknown][] = [
  [window, 'globalThis', window],
  [Object, 'fromEntries', (entries: Iterable<[string, unknown]>) => {
    const record: Record<string, unknown> = {}
    for (const [key, value] of entries) record[key] = value
    return record
  }],
  [Array.prototype, 'flat', function (this: unknown[]) { return ([] as unknown[]).concat(...this) }],
  [Array.prototype, 'flatMap', function (this: unknown[], change: () => unknown) { return ([] as unknown[]).concat(...this.map(change)) }],
  [String.prototype, 'matchAll', function* (this: string, pattern: RegExp) {
    const own = new RegExp(pattern, pattern.flags)
    for (let match = own.exec(this); match; match = own.exec(this)) yield match
  }],
]
for (const [where, name, value] of missing) {
  if (!(name in where)) Object.defineProperty(where, name, { value, writable: true, configurable: true })
}

// Before iOS 15.4 and Chrome 108 no style knows what a browser's bars leave free.
if (!CSS.supports('height', '100dvh')) {
  const measure = () => document.documentElement.style.setProperty('--screen-height', `${innerHeight}px`)
  measure()
  addEventListener('resize', measure)
}
