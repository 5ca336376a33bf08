import type { FeatureBindings } from './FeatureBindings'

export const pictures: FeatureBindings = {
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
