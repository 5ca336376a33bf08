import type { ServerFeature } from './ServerFeature.ts'

export const files: ServerFeature = {}
