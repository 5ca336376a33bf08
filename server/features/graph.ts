import type { ServerFeature } from './ServerFeature.ts'

export const graph: ServerFeature = {}
