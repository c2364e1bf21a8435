// Runs beside the page's own elements, which the rest of the app can't reach on a phone.
export default {
  methods: {
    /** The framework puts the real field inside of its own element, where no attribute of ours arrives. */
    name(label, _before, _owner, { $el }) {
      const field = $el.querySelector('input, textarea')
      if (field) field.setAttribute('aria-label', label || '')
    },
  },
}
