import { apiClient } from '@/utils/request'

/** Has the server draw a share poster; the reply's data is the picture's path. */
export const getPoster = (params: { id: number | string; type: string; param: Record<string, unknown> }) =>
  apiClient.get<string>('poster', params)

export const getPosterShortLink = (params: { page: string; query: Record<string, unknown> | string }) =>
  apiClient.get<string>('poster/shortlink', params, { showErrorMessage: false })
