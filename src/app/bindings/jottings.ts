import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

export const jottings: FeatureBindings = {
  pages: { '/notes': page(() => import('@/graph/memory/MemoryHub'), 'MemoryHub') },
}
