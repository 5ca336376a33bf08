import type { ServerFeature } from './ServerFeature.ts'

export const goals: ServerFeature = {}
