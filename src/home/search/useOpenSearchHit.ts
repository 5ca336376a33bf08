import { appRouter } from '@/core/navigation/appRouter'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { useOpenWebPage } from '@/previews/webpages/webPageLinks'
import { openFocusForTodo } from '@/records/planning/focus/openFocusForTodo'
import type { SearchResult } from '@/services/SearchApi'
import { searchHitHref } from './searchKinds'

/** Opens a search result on its page, or a photo in the image viewer. */
export function useOpenSearchHit(): (hit: SearchResult) => void {
  const openWebPage = useOpenWebPage()
  return (hit) => {
    const { id, type, title, date, extra } = hit
    const picture = extra?.thumbnailUrl ?? extra?.imageUrl
    if (type === 'todo') openFocusForTodo(id, appRouter)
    else if (type === 'webpage') openWebPage({ token: id, title })
    else if (type === 'photo' && picture)
      useImageViewerStore.getState().open({
        url: picture,
        index: 0,
        fileId: id,
        // If the server sends null, the time of the photo is unknown. `date` isn't used then, because it may be
        // the day of the upload.
        shotAt: extra?.shotAt === undefined ? date : (extra.shotAt ?? undefined),
        locationName: extra?.location,
        sourceUrl: picture,
      })
    else appRouter.push(searchHitHref(hit))
  }
}
