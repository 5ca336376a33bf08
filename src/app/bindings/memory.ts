import { registerMemoryPane } from '@/memory/memoryPanes'
import type { FeatureBindings } from './FeatureBindings'
import { page, part, segment } from './lazyParts'

export const memory: FeatureBindings = {
  pages: { '/notes': page(() => import('@/memory/MemoryHub'), 'MemoryHub') },
  bind: () =>
    registerMemoryPane('ai-memory', {
      Pane: segment(() => import('@/memory/longTerm/AiMemoryPane'), 'AiMemoryPane'),
      Action: part(() => import('@/memory/longTerm/AddMemoryButton'), 'AddMemoryButton'),
    }),
}
