import type { ServerFeature } from './ServerFeature.ts'

export const search: ServerFeature = {}
