import type { ServerFeature } from './ServerFeature.ts'

export const sound: ServerFeature = {}
