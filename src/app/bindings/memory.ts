import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

export const memory: FeatureBindings = {
  pages: { '/notes': page(() => import('@/memory/MemoryHub'), 'MemoryHub') },
}
