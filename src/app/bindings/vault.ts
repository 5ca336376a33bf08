import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

export const vault: FeatureBindings = {
  pages: { '/private': page(() => import('@/vault/page/PrivateSpacePage'), 'PrivateSpacePage') },
}
