const memory: Record<string, string> = {}

/** What is known until the app ends, in a browser until its tab is closed: a reload forgets nothing. */
export const tabMemory = {
  read: (key: string) => globalThis.sessionStorage?.getItem(key) ?? memory[key] ?? '',
  write(key: string, text: string) {
    memory[key] = text
    globalThis.sessionStorage?.setItem(key, text)
  },
}
