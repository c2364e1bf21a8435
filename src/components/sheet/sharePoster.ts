import { computed, nextTick, ref, shallowRef, watch } from 'vue'
import { translate } from '@/locale'
import { isNameless, readySharer, sharerId } from '@/hooks/useShare'
import { markPage } from '@/routing/currentPage'
import { useSystemStore } from '@/stores/system'
import { resolveImageUrl } from '@/utils/address'
import { createBusy, createTicket } from '@/utils/async'
import { copyText } from '@/utils/clipboard'
import { posterTexts, savePicture } from '@/utils/savePicture'
import { getPoster, getPosterShortLink } from '@/api/poster'
import { showToast } from '@/utils/toast'

export interface PosterProps {
  posterId: number | string
  /** Without a type there is no poster, only the ways to share. */
  posterType: string
  /** What it shows. Who shares it is added. */
  posterParam: Record<string, unknown>
  isPreload: boolean
}

/** The drawing of a poster is never shown for less than this, so that it doesn't flash. */
const SHORTEST = 2200

/** What the share sheet does: the poster it fetches, keeps and saves, and the short link. */
export function useSharePoster(props: PosterProps, closed: () => void) {
  const shown = ref(false)
  const state = ref<'' | 'loading' | 'failed'>('')
  /** The picture at hand, and what it was made for. */
  const poster = shallowRef({ wanted: '', image: '' })
  const visible = ref(false)
  /** Another kind than the props name, for this and every later opening. */
  const type = ref('')
  let loadingFor = ''
  const ticket = createTicket()
  const save = createBusy()
  const link = createBusy()

  function request() {
    const member_id = sharerId()
    return { id: props.posterId, type: type.value || props.posterType, param: { ...props.posterParam, ...(member_id && { member_id }) } }
  }
  const wanted = () => JSON.stringify(request())
  const isAtHand = () => props.isPreload && Boolean(poster.value.image) && poster.value.wanted === wanted()

  /** Fetches the poster, or shows the one at hand. Called with the sheet closed, it prepares the next opening. */
  async function loadPoster() {
    if (!request().type || isNameless()) return
    if (isAtHand()) {
      // Another one may still be on its way.
      ticket.take()
      visible.value = true
      state.value = ''
      return
    }
    if (state.value === 'loading' && loadingFor === wanted()) return
    const isLatest = ticket.take()
    const mine = loadingFor = wanted()
    state.value = 'loading'
    visible.value = false
    const earliest = Date.now() + SHORTEST
    try {
      const { data } = await getPoster(request())
      if (!isLatest()) return
      poster.value = { wanted: mine, image: data ? resolveImageUrl(data) : '' }
      await new Promise(resolve => setTimeout(resolve, earliest - Date.now()))
      if (!isLatest()) return
      visible.value = !!poster.value.image
      state.value = visible.value ? '' : 'failed'
    } catch {
      if (isLatest()) state.value = 'failed'
    }
  }

  // Which group it is, for instance, may be known only now.
  watch(wanted, () => { if (shown.value) void loadPoster() })

  async function openShare(options: { type?: string } = {}) {
    if (options.type) type.value = options.type
    const isHere = markPage()
    const ready = await readySharer()
    if (!isHere()) return
    if (!ready) return showToast(translate('shareNotNow'))
    shown.value = true
    // What the page has just chosen reaches the props with its next update.
    await nextTick()
    void loadPoster()
  }

  function close() {
    shown.value = visible.value = false
    state.value = ''
    closed()
  }

  const savePoster = () => save.run(async () => {
    const { image } = poster.value
    if (!image || !visible.value) return showToast('海报生成中，请稍候')
    await savePicture(image, posterTexts)
  })

  /** The short link, or its way here, and what it was asked for. */
  let short: { target: string; text: Promise<string | undefined> } | undefined

  function readLink(target: { page: string; query: string }) {
    const wanted = JSON.stringify(target)
    if (short?.target === wanted) return short.text
    const text = getPosterShortLink(target).then(({ data }) => data ?? undefined, () => undefined)
    const mine = short = { target: wanted, text }
    // The next tap asks anew.
    void text.then((found) => { if (!found && short === mine) short = undefined })
    return text
  }
  const linkTarget = () => useSystemStore().shareOptions.shortLink
  // It is there before the tap: see `copyText`.
  watch(() => shown.value && linkTarget(), (target) => { if (target) void readLink(target) })

  const copyLink = () => link.run(async () => {
    const target = linkTarget()
    if (!target) return showToast(translate('shareShortLinkNoPage'))
    const text = await readLink(target)
    if (text) copyText(text, () => { shown.value = false })
    else showToast(translate('shareShortLinkFail'))
  })

  return {
    shown,
    hasPoster: computed(() => !!request().type),
    state,
    image: computed(() => (visible.value ? poster.value.image : '')),
    saving: save.busy,
    copying: link.busy,
    openShare,
    loadPoster,
    close,
    savePoster,
    copyLink,
  }
}
