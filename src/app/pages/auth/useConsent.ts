import { computed, ref } from 'vue'
import { useSiteConfigStore } from '@/stores/siteConfig'

/** The member's consent to the agreements, where the site asks for it. */
export function useConsent() {
  const siteConfig = useSiteConfigStore()
  const agreed = ref(false)
  const asksConsent = computed(() => !!siteConfig.login.agreement_show)
  return { agreed, asksConsent, consents: computed(() => agreed.value || !asksConsent.value) }
}
