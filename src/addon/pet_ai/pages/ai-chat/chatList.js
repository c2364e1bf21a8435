// Runs beside the page's own elements, which the rest of the app can't reach on a phone.

/** So near to the end one still waits for what comes there. */
const NEAR_PX = 50
/** Lists that somebody has scrolled up from their end, to read there. */
const left = new WeakSet()
/** How far the top of what is seen stands from a list's end. */
const fromEnd = new WeakMap()

const listIn = element => element.querySelector('.uni-scroll-view .uni-scroll-view')

function notePlace(list) {
  // Below another page it has no height.
  if (!list.clientHeight) return
  fromEnd.set(list, list.scrollHeight - list.scrollTop)
  if (fromEnd.get(list) - list.clientHeight > NEAR_PX) left.add(list)
  else left.delete(list)
}

export default {
  methods: {
    /** Where the keyboard takes room from the list, it scrolls on by as much: what stood at its end still does. */
    keepEnd(_held, _before, _owner, { $el }) {
      const list = listIn($el)
      if (!list) return
      list.addEventListener('scroll', () => notePlace(list), { passive: true })
      // Came with iOS 13.4.
      if (!window.ResizeObserver) return
      let height = 0
      new ResizeObserver(() => {
        const now = list.clientHeight
        // Below another page it has none.
        if (!now) return
        if (now < height) list.scrollTop += height - now
        height = now
      }).observe(list)
    },
    /** Where earlier messages come above the first one, what is seen stays in its place. */
    keepPlace(_first, before, _owner, { $el }) {
      const list = listIn($el)
      if (!before || !list || !fromEnd.has(list)) return
      const top = list.scrollHeight - fromEnd.get(list)
      // Newer engines have seen to it.
      if (Math.abs(top - list.scrollTop) <= 1) return
      // Under a moving finger old web views take the former place again, unless the list stands still for a moment.
      list.style.overflowY = 'hidden'
      list.scrollTop = top
      setTimeout(() => { list.style.overflowY = 'auto' }, 50)
    },
    /** "show chat-newest 3" scrolls there; with "follow" only who is at the end, not who reads further up. The figure makes the same place count again. */
    scroll(wanted, _before, _owner, { $el }) {
      const [way, id] = (wanted || '').split(' ')
      const list = listIn($el)
      const element = id && $el.querySelector(`#${id}`)
      if (!list || !element || (way === 'follow' && left.has(list))) return
      list.scrollTop += element.getBoundingClientRect().top - list.getBoundingClientRect().top
      notePlace(list)
    },
  },
}
