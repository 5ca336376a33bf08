import type { FeatureBindings } from './FeatureBindings'

export const actions: FeatureBindings = {}
