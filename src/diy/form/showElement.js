// Runs beside the page's own elements, which the rest of the app can't reach on a phone.
export default {
  methods: {
    show(target) {
      const element = target && document.getElementById(target.split('?')[0])
      if (element) element.scrollIntoView({ block: 'center' })
    },
  },
}
