import type { FeatureBindings } from './FeatureBindings'

export const jottings: FeatureBindings = {}
