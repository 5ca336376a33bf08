import type { FeatureBindings } from './FeatureBindings'

export const files: FeatureBindings = {}
