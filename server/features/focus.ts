import type { ServerFeature } from './ServerFeature.ts'

export const focus: ServerFeature = {}
