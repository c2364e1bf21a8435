// Runs beside the page's own elements, which the rest of the app can't reach on a phone.

/** Where the columns of a wheel stand. */
const placesIn = wheel => Array.from(wheel.querySelectorAll('.uni-picker-view-content'), column => column.style.transform).join()

export default {
  methods: {
    /** Tells once when the wheel turns no more. */
    awaitRest(asked, _before, owner, { $el: wheel }) {
      if (!asked) return
      let places
      let still = 0
      const look = () => {
        const now = placesIn(wheel)
        still = now === places ? still + 1 : 0
        places = now
        if (still === 2) owner.callMethod('onRest')
        else requestAnimationFrame(look)
      }
      look()
    },
  },
}
