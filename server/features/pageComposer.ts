import type { ServerFeature } from './ServerFeature.ts'

export const pageComposer: ServerFeature = {}
