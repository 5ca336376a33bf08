import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import type { FeatureBindings } from './FeatureBindings'

export const pictures: FeatureBindings = {
  deviceTools: {
    update_app_album_photo: async () => async () => {
      await invalidateLocalFirst(['album', 'drive'])
      return undefined
    },
  },
}
