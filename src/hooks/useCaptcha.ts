import { ref } from 'vue'
import { getCaptcha } from '@/api/login'
import { createTicket } from '@/utils/async'

/** The picture with figures to copy; its key is written into the request that needs it. */
export function useCaptcha(request: { captcha_key: string }) {
  const image = ref('')
  const tickets = createTicket()

  async function refresh() {
    const isLatest = tickets.take()
    image.value = ''
    try {
      const { data } = await getCaptcha()
      if (!isLatest()) return
      request.captcha_key = data?.captcha_key ?? ''
      image.value = data?.img ?? ''
    } catch {
      // The place of the picture offers another try.
    }
  }

  return { image, refresh }
}
