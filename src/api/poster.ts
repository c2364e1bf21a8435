import { apiClient, path } from '@/utils/request'

/** Has the server draw a share poster; the reply's data is the picture's path. */
export const getPoster = (params: { id: number | string; type: string; param: Record<string, unknown> }) =>
  apiClient.get<string>(path`poster`, params)

export const getPosterShortLink = (params: { page: string; query: Record<string, unknown> | string }) =>
  apiClient.get<string>(path`poster/shortlink`, params, { showErrorMessage: false })
