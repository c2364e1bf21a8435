export const openPictures = (urls: string[], current: number) => uni.previewImage({ urls, current, indicator: 'number', loop: true })

/** The member may have closed them. */
export const closePictures = () => uni.closePreviewImage({ fail: () => {} })
