import { ref } from 'vue'

/** The friend's code that a guest has typed on the login pages: whichever login follows takes it along. */
export const typedReferrer = ref('')
