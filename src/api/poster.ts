import { apiClient, path } from '@/utils/request'

/** Has the server draw a share poster; the reply's data is the picture's path. A failure shows in the poster's place. */
export const getPoster = (params: { id: number | string; type: string; param: Record<string, unknown> }) =>
  apiClient.get<string>(path`poster`, params, { silentFailure: true })

export const getPosterShortLink = (params: { page: string; query: Record<string, unknown> | string }) =>
  apiClient.get<string>(path`poster/shortlink`, params, { showErrorMessage: false })
