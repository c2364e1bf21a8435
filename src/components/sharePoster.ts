/*
 * Fetches a share poster for the current props, reveals it after a minimum wait, and saves it to
 * the album or copies a short link. Each request is serialised to a text that serves as its key:
 * it tells whether the picture at hand still fits and whether the same fetch is already running. A
 * ticket lets only the newest fetch change the state. Saving and link copying each have their own
 * busy guard, and saving needs a poster that is already visible.
 */
import { computed, ref, shallowRef } from 'vue'
import { translate } from '@/locale'
import { saveToAlbum } from '@/platform/album'
import { failureText } from '@/platform/call'
import { download, isDownloaded } from '@/platform/download'
import { resolveImageUrl } from '@/utils/address'
import { createBusy, createTicket } from '@/utils/async'
import { copyText } from '@/utils/clipboard'
import { ensurePermission, reportPermissionDenied } from '@/utils/permission'
import { getPoster, getPosterShortLink } from '@/api/poster'
import { showToast } from '@/utils/toast'

export interface PosterProps {
  posterId: number | string
  posterType: string
  posterParam: Record<string, unknown>
  copyUrl: string
  copyUrlParam: string
  isPreload: boolean
}

/** The drawing of a poster is never shown for less than this, so that it doesn't flash. */
const SHORTEST = 2200

/** What the share sheet does: the poster it fetches, keeps and saves, and the short link. */
export function useSharePoster(props: PosterProps, closed: () => void) {
  const shown = ref(false)
  const loading = ref(false)
  /** The picture at hand, and what it was made for. */
  const poster = shallowRef({ wanted: '', image: '' })
  const visible = ref(false)
  // Set by `openShare` and kept afterwards, so a later `loadPoster` without a type still uses it
  // before `props.posterType`.
  let type = ''
  let loadingFor = ''
  let spinning = false
  const ticket = createTicket()
  const save = createBusy()
  const link = createBusy()

  const request = () => ({ id: props.posterId, type: type || props.posterType, param: props.posterParam })
  const wanted = () => JSON.stringify(request())
  // An empty image never counts, so a reply without data is fetched again on the next call.
  const isAtHand = () => props.isPreload && Boolean(poster.value.image) && poster.value.wanted === wanted()

  // Calls that change nothing are dropped, so the loading mask is hidden here only if it was shown
  // here.
  function spin(on: boolean) {
    if (on === spinning) return
    spinning = on
    if (on) uni.showLoading({ title: '海报生成中...', mask: true })
    else uni.hideLoading()
  }

  /** Fetches the poster, or shows the one at hand. Called with the sheet closed, it prepares the next opening. */
  async function loadPoster() {
    if (isAtHand()) {
      visible.value = true
      loading.value = false
      spin(false)
      return
    }
    if (shown.value) spin(true)
    // Opening the sheet during a matching preload only adds the mask; the running fetch goes on to
    // finish the job.
    if (loading.value && loadingFor === wanted()) return
    const isLatest = ticket.take()
    // Taken before the await, because the props may change while the request runs.
    const mine = loadingFor = wanted()
    loading.value = true
    visible.value = false
    const earliest = Date.now() + SHORTEST
    try {
      const { data } = await getPoster(request())
      if (!isLatest()) return
      poster.value = { wanted: mine, image: data ? resolveImageUrl(data) : '' }
      // A reply after 900 ms waits another 1300 ms; one after 3000 ms gives a negative delay,
      // which fires at once.
      await new Promise(resolve => setTimeout(resolve, earliest - Date.now()))
      if (!isLatest()) return
      visible.value = true
      loading.value = false
      spin(false)
    } catch {
      // A failure that a newer fetch has overtaken must not close the sheet.
      if (isLatest()) close()
    }
  }

  function openShare(options: { type?: string } = {}) {
    if (options.type) type = options.type
    shown.value = true
    void loadPoster()
  }

  function close() {
    shown.value = visible.value = loading.value = false
    spin(false)
    closed()
  }

  const savePoster = () => save.run(async () => {
    const { image } = poster.value
    if (!image || !visible.value) return showToast('海报生成中，请稍候')
    const deniedContent = '未开启相册权限，无法把海报保存到相册。请到系统设置中开启「相册」权限后再继续。'
    if (!(await ensurePermission('album', { userInitiated: true, deniedContent }))) return
    uni.showLoading({ title: '保存中...', mask: true })
    // The loading mask goes before the result is told, whichever way `keep` ends.
    const text = await keep(image).finally(() => uni.hideLoading())
    if (text !== undefined) showToast(text)
    else if (!(await reportPermissionDenied('album'))) showToast('未开启相册权限，无法保存海报')
  })

  const copyLink = () => link.run(async () => {
    if (!props.copyUrl) return showToast(translate('shareShortLinkNoPage'))
    // A failed request becomes undefined and so ends in the same toast as a reply without data.
    const reply = await getPosterShortLink({ page: props.copyUrl, query: props.copyUrlParam }).catch(() => undefined)
    if (reply?.data) copyText(reply.data, () => { shown.value = false })
    else showToast(translate('shareShortLinkFail'))
  })

  return {
    shown,
    loading,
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

/** Puts the picture into the album and says how that went; nothing when the album is closed to the app. */
async function keep(image: string): Promise<string | undefined> {
  let file
  try {
    file = await download(image)
  } catch (error) {
    return failureText(error) || '下载失败'
  }
  // A download can complete and still bring no usable file, so the status code goes into the
  // message.
  if (!isDownloaded(file)) return `海报下载失败(${file.statusCode})`
  const outcome = await saveToAlbum(file.tempFilePath)
  switch (outcome.result) {
    case 'saved': return '保存成功'
    case 'privacy': return '未授权隐私权限，保存相册失败'
    case 'cancelled': return '已取消保存'
    // Undefined is kept for this case alone: it sends `savePoster` to the permission report
    // instead of a plain toast.
    case 'denied': return undefined
    default: return outcome.message || '保存失败'
  }
}
