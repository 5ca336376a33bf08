import { deleteQueryCacheEntry } from '@/localdata/queryCache/queryCacheStore'
import { takeOutOfCopies } from '@/localdata/queryCache/takeOutOfCopies'
import { closeInPane } from '@/media/private/closeInPane'
import { webPageKey } from './useWebPage'

/** After a page was deleted: no copy of it opens any more, and no list shows it. The other pages stay. */
export async function forgetWebPage(token: string): Promise<void> {
  closeInPane([token])
  await deleteQueryCacheEntry(webPageKey(token))
  await Promise.all([takeOutOfCopies('webpage', [token]), takeOutOfCopies('drive', [token])])
}
