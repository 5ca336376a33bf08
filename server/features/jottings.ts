import { jottingNews } from '../resources/notes.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const jottings: ServerFeature = { routes: jottingNews }
