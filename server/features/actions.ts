import type { ServerFeature } from './ServerFeature.ts'

export const actions: ServerFeature = {}
