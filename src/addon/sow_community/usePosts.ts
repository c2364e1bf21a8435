import { watch } from 'vue'
import { reloadOnShow } from '@/hooks/reloadOnShow'
import { usePagedRows, type PagedRowsOptions } from '@/hooks/usePagedRows'
import { getToken } from '@/routing/currentPage'
import type { CommunityPost } from './api'
import { deletedPosts } from './records'

type Load = Parameters<typeof usePagedRows<CommunityPost>>[0]

/** A list of posts. Who comes back to it finds their place again, with what has changed meanwhile. */
export function usePosts(load: Load, { open = true, ...options }: Omit<PagedRowsOptions<CommunityPost>, 'id'> = {}) {
  const paged = usePagedRows(load, { open, id: post => post.content_id, ...options })
  reloadOnShow(paged.refresh)
  // Which of them are liked is another member's matter now.
  if (open) watch(getToken, () => void paged.reload())
  watch(() => deletedPosts.size, () => { paged.rows.value = paged.rows.value.filter(post => !deletedPosts.has(post.content_id)) })
  return paged
}
