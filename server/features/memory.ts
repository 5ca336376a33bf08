import type { ServerFeature } from './ServerFeature.ts'

export const memory: ServerFeature = {}
