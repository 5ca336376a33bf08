import type { FeatureBindings } from './FeatureBindings'

export const vault: FeatureBindings = {}
