/*
 * Provides nothing; bindFeatures treats the absent tables as empty.
 */
import type { FeatureBindings } from './FeatureBindings'

export const builtAnswers: FeatureBindings = {}
