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

const RENEW_ALBUM_AFTER_MS = 2000
let renewal: ReturnType<typeof setTimeout> | undefined

/** Debounced, because several pictures are often uploaded one after another. */
function renewAlbumSoon(): void {
  clearTimeout(renewal)
  renewal = setTimeout(() => {
    import('@/media/album/useAlbumPhotos').then(({ refreshAlbumCache }) => refreshAlbumCache()).catch(() => undefined) // The album is loaded when it is opened, anyway.
  }, RENEW_ALBUM_AFTER_MS)
}

export const media: FeatureBindings = {
  bind: () => {
    registerMarkdownView(part(() => import('@/markdown/MarkdownRenderer'), 'MarkdownRenderer'))
    window.addEventListener('picture-stored', renewAlbumSoon)
  },
  paneKinds: { image: { view: ({ entry }) => <ImagePane entry={entry} /> } },
  outboxSenders: {
    'album-image': async () => (await import('@/media/album/albumImagesApi')).sendAlbumImageEdit,
  },
  deviceTools: {
    update_app_album_photo: async () => async () => {
      recordsChanged('album', 'drive')
      return undefined
    },
  },
}
