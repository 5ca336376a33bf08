import type { FeatureBindings } from './FeatureBindings'

export const pageComposer: FeatureBindings = {}
