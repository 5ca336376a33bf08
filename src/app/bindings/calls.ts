import type { FeatureBindings } from './FeatureBindings'
import { card } from './lazyParts'

export const calls: FeatureBindings = {
  cards: { call: card(() => import('@/calls/records/CallCard'), 'CallCard') },
}
