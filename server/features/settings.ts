import type { ServerFeature } from './ServerFeature.ts'

export const settings: ServerFeature = {}
