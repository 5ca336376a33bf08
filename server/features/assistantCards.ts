import type { ServerFeature } from './ServerFeature.ts'

export const assistantCards: ServerFeature = {}
