/*
 * Maps the route for shared messages to a page loaded on demand.
 */
import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

export const actions: FeatureBindings = {
  pages: { '/share/message': page(() => import('@/drive/share/SharedMessagePage'), 'SharedMessagePage') },
}
