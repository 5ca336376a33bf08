import { pictureServiceRoutes } from '../media/images.ts'
import { sentCards } from '../scenes/sentCards.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const media: ServerFeature = { routes: pictureServiceRoutes, scenes: sentCards }
