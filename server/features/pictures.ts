import type { ServerFeature } from './ServerFeature.ts'

export const pictures: ServerFeature = {}
