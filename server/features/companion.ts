import type { ServerFeature } from './ServerFeature.ts'

export const companion: ServerFeature = {}
