import type { ServerFeature } from './ServerFeature.ts'

export const todos: ServerFeature = {}
