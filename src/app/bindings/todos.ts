import type { FeatureBindings } from './FeatureBindings'

export const todos: FeatureBindings = {}
