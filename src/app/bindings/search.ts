import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

export const search: FeatureBindings = {
  pages: {
    '/search': page(() => import('@/home/search/SearchPage'), 'SearchPage'),
    '/daily-digest': page(() => import('@/home/digest/DailyDigestPage'), 'DailyDigestPage'),
  },
}
