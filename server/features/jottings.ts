import type { ServerFeature } from './ServerFeature.ts'

export const jottings: ServerFeature = {}
