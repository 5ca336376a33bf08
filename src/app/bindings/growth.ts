import type { FeatureBindings } from './FeatureBindings'

export const growth: FeatureBindings = {}
