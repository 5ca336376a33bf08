import type { FeatureBindings } from './FeatureBindings'

export const goals: FeatureBindings = {}
