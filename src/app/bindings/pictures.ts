import { registerMarkdownView } from '@/media/descriptions/ReadonlyMarkdownView'
import type { FeatureBindings } from './FeatureBindings'
import { page, part } from './lazyParts'

export const pictures: FeatureBindings = {
  pages: {
    '/album': page(() => import('@/drive/album/AlbumPage'), 'AlbumPage'),
  },
  bind: () => registerMarkdownView(part(() => import('@/markdown/MarkdownRenderer'), 'MarkdownRenderer')),
  outboxSenders: {
    'album-image': async () => (await import('@/media/album/albumImagesApi')).sendAlbumImageEdit,
  },
  deviceTools: {
    update_app_album_photo: async () => async () => {
      const { invalidateLocalFirst } = await import('@/localdata/queryCache/localFirst')
      await invalidateLocalFirst(['album', 'drive'])
      return undefined
    },
  },
}
