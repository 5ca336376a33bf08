import { keepDuties } from '../steward/keepDuties.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const steward: ServerFeature = { tick: keepDuties }
