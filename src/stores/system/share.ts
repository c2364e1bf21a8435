import { ref } from 'vue'

export interface StoredShareOptions {
  wechatOptions: { link?: string; title?: string; desc?: string; imgUrl?: string }
  weappOptions: { path?: string; query?: string; title?: string; imageUrl?: string }
  /** Of a page that was named for sharing. */
  shortLink?: { page: string; query: string }
}

/** What the page on top says when it is shared. */
export function keepSharing() {
  const shareCallback = ref<(() => void) | null>(null)
  const shareOptions = ref<StoredShareOptions>({ wechatOptions: {}, weappOptions: {} })
  return { shareCallback, shareOptions }
}
