import { personaPreviewRoutes } from '../resources/assistantSettings.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const assistantSettings: ServerFeature = { routes: personaPreviewRoutes }
