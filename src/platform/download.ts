import { call } from './call'

export interface Download {
  tempFilePath: string
  /** 0 or absent where the phone doesn't tell. */
  statusCode?: number
}

/** Brings a file to the phone for as long as the app runs. */
export const download = (url: string) => call<Download>(settle => uni.downloadFile({ url, ...settle }))

export const isDownloaded = ({ statusCode }: Download) => !statusCode || statusCode === 200
