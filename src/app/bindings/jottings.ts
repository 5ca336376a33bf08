import { registerMemoryPane } from '@/memory/memoryPanes'
import type { FeatureBindings } from './FeatureBindings'
import { page, segment } from './lazyParts'

export const jottings: FeatureBindings = {
  pages: {
    '/map': page(() => import('@/records/diary/places/map/FootprintMapPage'), 'FootprintMapPage'),
    '/notes/stream': page(() => import('@/records/diary/jottings/JottingsPage'), 'JottingsPage'),
  },
  unsent: {
    随记: async () => (await import('@/records/diary/jottings/sending/unsentTexts')).readUnsentTexts().length,
  },
  bind: () =>
    registerMemoryPane('timeline', {
      Pane: segment(() => import('@/records/diary/jottings/JottingsPane'), 'JottingsPane'),
    }),
}
