import type { FeatureBindings } from './FeatureBindings'

export const groups: FeatureBindings = {}
