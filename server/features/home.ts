import type { ServerFeature } from './ServerFeature.ts'

export const home: ServerFeature = {}
