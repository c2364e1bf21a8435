/** Pages below the one on top stand in no document, but all in one place. */
function allFields() {
  const pages = getCurrentPages() as unknown as { $vm: { $el: Node } }[]
  const places = new Set(pages.map(({ $vm }) => $vm.$el.getRootNode() as ParentNode))
  return [...places].flatMap(place => [...place.querySelectorAll<HTMLInputElement>('input:not([type=file])')])
}

/**
 * Who goes on to another site and back finds the app as it was. Only Safari empties its fields then, without a word, while
 * the app still holds what stood there: it gets its place again.
 */
export function keepFields() {
  let fields: [HTMLInputElement, string][] = []
  addEventListener('pagehide', () => { fields = allFields().map(field => [field, field.value]) })
  addEventListener('pageshow', ({ persisted }) => {
    // They are emptied right after this.
    if (persisted) setTimeout(() => fields.splice(0).forEach(([field, value]) => { field.value = value }))
  })
}
