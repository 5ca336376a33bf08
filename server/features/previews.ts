import type { ServerFeature } from './ServerFeature.ts'

export const previews: ServerFeature = {}
