import { invalidateLocalFirst, notifyLocalFirstInvalidation } from '@/localdata/queryCache/localFirst'
import {
  deleteQueryCacheEntry,
  listQueryCacheNamespace,
  overwriteQueryCachePayload,
} from '@/localdata/queryCache/queryCacheStore'
import type { WebPage } from '@/services/WebPageApi'
import { webPageKey } from './useWebPage'

/** After a page was deleted: no copy of it opens any more, and its cards and lists ask anew. The other pages stay. */
export async function forgetWebPage(token: string): Promise<void> {
  await deleteQueryCacheEntry(webPageKey(token))
  for (const { key, payload } of await listQueryCacheNamespace('webpage')) {
    if (!Array.isArray(payload)) continue
    const left = (payload as WebPage[]).filter((page) => page.token !== token)
    if (left.length < payload.length) await overwriteQueryCachePayload(key, left)
  }
  notifyLocalFirstInvalidation('webpage')
  await invalidateLocalFirst(['drive'])
}
