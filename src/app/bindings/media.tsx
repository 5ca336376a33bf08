import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { registerMarkdownView } from '@/media/descriptions/ReadonlyMarkdownView'
import type { FeatureBindings } from './FeatureBindings'
import { PAGE_PRELOADS, part, segment } from './lazyParts'

PAGE_PRELOADS.unshift(
  () => import('@/media/viewer/ImageViewer'),
  () => import('@/markdown/MarkdownRenderer'),
  // Without this library, a photo that is chosen offline would lose its time and place.
  () => import('exifreader'),
)

const ImagePane = segment(() => import('@/media/viewer/ImageViewerPane'), 'ImageViewerPane')

const REFRESH_ALBUM_AFTER_MS = 2000
let refreshTimer: ReturnType<typeof setTimeout> | undefined

/** Debounced, because several pictures are often uploaded one after another. */
function refreshAlbumSoon(): void {
  clearTimeout(refreshTimer)
  refreshTimer = setTimeout(() => {
    // A failure does no harm, because the album is loaded again when it is opened.
    import('@/media/album/useAlbumPhotos').then(({ refreshAlbumCache }) => refreshAlbumCache()).catch(() => undefined)
  }, REFRESH_ALBUM_AFTER_MS)
}

export const media: FeatureBindings = {
  bind: () => {
    registerMarkdownView(part(() => import('@/markdown/MarkdownRenderer'), 'MarkdownRenderer'))
    window.addEventListener('picture-stored', refreshAlbumSoon)
  },
  paneKinds: { image: { view: ({ entry }) => <ImagePane entry={entry} /> } },
  outboxSenders: {
    'album-image': async () => (await import('@/media/album/albumImagesApi')).sendAlbumImageEdit,
  },
  deviceTools: {
    update_app_album_photo: async () => async () => {
      recordsChanged('album')
      return undefined
    },
  },
}
