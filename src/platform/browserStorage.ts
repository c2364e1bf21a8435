/** Whether a page of somebody else shows the app in a frame. */
function inForeignFrame(): boolean {
  try {
    return window.top !== window && window.top!.location.origin !== location.origin
  } catch {
    return true
  }
}

/** Whoever blocks all cookies gets an error for every look at what a browser keeps. */
function isBlocked(): boolean {
  try {
    return !window.localStorage
  } catch {
    return true
  }
}

function createStorage(): Storage {
  const kept = new Map<string, string>()
  return {
    get length() { return kept.size },
    key: index => [...kept.keys()][index] ?? null,
    getItem: key => kept.get(key) ?? null,
    setItem: (key, value) => void kept.set(key, String(value)),
    removeItem: key => void kept.delete(key),
    clear: () => kept.clear(),
  }
}

/** What a full storage doesn't take is remembered until the page goes. What stood there before goes at once: a reload must find no older login. */
function keepOverflow() {
  const { getItem, setItem, removeItem } = Storage.prototype
  const overflows = new Map([localStorage, sessionStorage].map(storage => [storage, createStorage()]))
  const overflowOf = (storage: Storage) => overflows.get(storage)!
  Object.assign(Storage.prototype, {
    getItem(this: Storage, key: string) {
      return overflowOf(this).getItem(key) ?? getItem.call(this, key)
    },
    setItem(this: Storage, key: string, value: string) {
      overflowOf(this).removeItem(key)
      try {
        setItem.call(this, key, value)
      } catch {
        removeItem.call(this, key)
        overflowOf(this).setItem(key, value)
      }
    },
    removeItem(this: Storage, key: string) {
      overflowOf(this).removeItem(key)
      removeItem.call(this, key)
    },
  })
}

/**
 * For a browser's start. Where the browser keeps nothing for the app, it remembers until it is closed. In a foreign page,
 * too: that could lay its own pictures over the buttons, so nobody is logged in there. What the browser keeps of a login
 * isn't seen, and what is kept there goes with the frame.
 */
export function prepareStorage() {
  if (!isBlocked() && !inForeignFrame()) return keepOverflow()
  for (const name of ['localStorage', 'sessionStorage']) Object.defineProperty(window, name, { value: createStorage() })
}
