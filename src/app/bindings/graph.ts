import type { FeatureBindings } from './FeatureBindings'

export const graph: FeatureBindings = {}
