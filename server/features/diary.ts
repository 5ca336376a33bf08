import type { ServerFeature } from './ServerFeature.ts'

export const diary: ServerFeature = {}
