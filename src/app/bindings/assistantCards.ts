import type { FeatureBindings } from './FeatureBindings'

export const assistantCards: FeatureBindings = {}
