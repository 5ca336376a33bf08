import type { FeatureBindings } from './FeatureBindings'

export const search: FeatureBindings = {}
