import type { Component } from 'vue'

// Most goods have no form, so a browser loads its fields when one comes. A phone carries them:
// styles of parts that load later never reach a phone build.
let loadFormFields: () => Promise<Component>
// #ifdef H5
loadFormFields = async () => (await import('./FormFields.vue')).default
// #endif
// #ifndef H5
import FormFields from './FormFields.vue'
loadFormFields = async () => FormFields
// #endif

export { loadFormFields }
