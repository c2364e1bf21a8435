import { apiClient, path, type PageQuery } from '@/utils/request'

export interface ArticleRow {
  id: number
  title: string
  image?: string
  /** "2025-03-08 09:30:00" */
  create_time: string
  visit?: number | string
  /** What the shop adds to the counted visits. */
  visit_virtual?: number | string
}

export interface Article extends Pick<ArticleRow, 'id' | 'title' | 'image' | 'create_time'> {
  summary?: string
  /** HTML. */
  content?: string
  /** Goes along when the article is shared. */
  intro?: string
}

export const getCategories = () => apiClient.getList<{ category_id: number; name: string }>(path`cms/category`)

/** Newest first; the empty texts stand for all categories and any title. */
export const getArticles = (query: PageQuery & { category_id: number | string; title: string }) =>
  apiClient.getPage<ArticleRow>(path`cms/article`, query)

export const getArticle = (id: string) => apiClient.get<Partial<Article>>(path`cms/article/${id}`)

export const countVisit = (id: number) => apiClient.put(path`cms/article/incVisit/${id}`, {}, { silentFailure: true })
