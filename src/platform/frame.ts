/** Whether a page of somebody else shows the app in a frame. */
function inForeignFrame(): boolean {
  try {
    return window.top !== window && window.top!.location.origin !== location.origin
  } catch {
    return true
  }
}

/**
 * For a browser's start. A foreign page around the app could lay its own pictures over the buttons, so nobody is logged in
 * there: what the browser keeps of a login isn't seen, and what is kept there goes with the frame.
 */
export function startAsStranger() {
  if (!inForeignFrame()) return
  const kept = new Map<string, string>()
  const storage: Storage = {
    get length() { return kept.size },
    key: index => [...kept.keys()][index] ?? null,
    getItem: key => kept.get(key) ?? null,
    setItem: (key, value) => void kept.set(key, String(value)),
    removeItem: key => void kept.delete(key),
    clear: () => kept.clear(),
  }
  Object.defineProperty(window, 'localStorage', { value: storage })
}
