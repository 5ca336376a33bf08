import type { FeatureBindings } from './FeatureBindings'

export const diary: FeatureBindings = {}
