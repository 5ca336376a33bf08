import type { ServerFeature } from './ServerFeature.ts'

export const conversation: ServerFeature = {}
