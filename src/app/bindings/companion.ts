import type { FeatureBindings } from './FeatureBindings'

export const companion: FeatureBindings = {}
