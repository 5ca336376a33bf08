import { sentCards } from '../assistant/sentCards.ts'
import { pictureServiceRoutes } from '../resources/images.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const media: ServerFeature = { routes: pictureServiceRoutes, scenes: sentCards }
