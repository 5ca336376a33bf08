import type { ServerFeature } from './ServerFeature.ts'

export const vault: ServerFeature = {}
