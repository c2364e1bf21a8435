// Runs beside the page's own elements, which the rest of the app can't reach on a phone.
export default {
  methods: {
    /** Where the keyboard takes room from the list, it scrolls on by as much: what stood at its end still does. */
    keepEnd(_held, _before, _owner, { $el }) {
      const list = $el.querySelector('.uni-scroll-view .uni-scroll-view')
      // Came with iOS 13.4.
      if (!list || !window.ResizeObserver) return
      let height = 0
      new ResizeObserver(() => {
        const now = list.clientHeight
        // Below another page it has none.
        if (!now) return
        if (now < height) list.scrollTop += height - now
        height = now
      }).observe(list)
    },
  },
}
