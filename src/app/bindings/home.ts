import type { FeatureBindings } from './FeatureBindings'

export const home: FeatureBindings = {}
