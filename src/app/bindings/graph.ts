import { withSkillLock } from '@/growth/skills/withSkillLock'
import type { FeatureBindings } from './FeatureBindings'
import { page, segment } from './lazyParts'

export const graph: FeatureBindings = {
  pages: {
    '/profile/graph': withSkillLock(
      'graph',
      page(() => import('@/graph/page/ProfileGraphPage'), 'ProfileGraphPage'),
    ),
    '/star-detail': page(() => import('@/graph/detail/StarDetailPage'), 'StarDetailPage'),
    '/star-network': page(() => import('@/graph/network/StarNetworkPage'), 'StarNetworkPage'),
    '/explore-stars': page(() => import('@/graph/explore/ExploreStarsPage'), 'ExploreStarsPage'),
  },
  paneRecords: { star: segment(() => import('@/graph/detail/StarDetailPane'), 'StarDetailPane') },
}
