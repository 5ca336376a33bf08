import { BreakthroughHost } from '@/records/planning/breakthrough/BreakthroughHost'
import type { FeatureBindings } from './FeatureBindings'

export const home: FeatureBindings = { hosts: [BreakthroughHost] }
