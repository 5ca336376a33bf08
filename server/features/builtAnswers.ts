import type { ServerFeature } from './ServerFeature.ts'

export const builtAnswers: ServerFeature = {}
