import { resolveImageUrl } from './address'

/** Shows pictures over the whole screen, beginning with one of them. */
export function previewImages(images: string[], current = 0) {
  const urls = images.map(resolveImageUrl)
  if (urls.length) uni.previewImage({ urls, current, indicator: 'number', loop: true })
}
