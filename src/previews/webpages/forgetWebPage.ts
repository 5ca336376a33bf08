import { deleteQueryCacheEntry } from '@/localdata/queryCache/queryCacheStore'
import { removeCachedCopies, removeFromCache } from '@/localdata/queryCache/removeFromCache'
import { closeInPane } from '@/shell/pane/closeInPane'
import { webPageKey } from './useWebPage'

/**
 * Call after a page was deleted or moved into the private space. Removes it from the detail pane, the cache and the
 * cached lists.
 */
export async function forgetWebPage(token: string): Promise<void> {
  closeInPane([token])
  await deleteQueryCacheEntry(webPageKey(token))
  await Promise.all([removeFromCache('webpage', [token]), removeFromCache('drive', [token])])
}

/** Call before a page is moved into the private space. Open lists still show the page, because the move may fail. */
export async function deleteWebPageCopies(token: string): Promise<void> {
  await deleteQueryCacheEntry(webPageKey(token))
  await removeCachedCopies('webpage', [token])
}
