import { deleteQueryCacheEntry } from '@/localdata/queryCache/queryCacheStore'
import { removeFromCache } from '@/localdata/queryCache/removeFromCache'
import { closeInPane } from '@/media/private/closeInPane'
import { webPageKey } from './useWebPage'

/** Call after a page was deleted. Removes it from the detail pane, the cache and the cached lists. */
export async function forgetWebPage(token: string): Promise<void> {
  closeInPane([token])
  await deleteQueryCacheEntry(webPageKey(token))
  await Promise.all([removeFromCache('webpage', [token]), removeFromCache('drive', [token])])
}
