import { notifyLocalFirstInvalidation } from '@/localdata/queryCache/localFirst'
import { listQueryCacheNamespace, overwriteQueryCachePayload } from '@/localdata/queryCache/queryCacheStore'

interface CachedPage {
  items?: { id: string }[]
}

/** Brings a correction into the device's copies of the album, so that it is there before the server has it. */
export async function rewriteCachedPhoto(id: string, changes: object): Promise<void> {
  const pages = await listQueryCacheNamespace('album')
  const touched = pages.filter(({ payload }) => (payload as CachedPage | null)?.items?.some((item) => item.id === id))
  for (const { key, payload } of touched) {
    const { items = [], ...page } = payload as CachedPage
    const changed = items.map((item) => (item.id === id ? { ...item, ...changes } : item))
    await overwriteQueryCachePayload(key, { ...page, items: changed })
  }
  if (touched.length) notifyLocalFirstInvalidation('album')
}
