import { sentCards } from '../assistant/sentCards.ts'
import { pictureServiceRoutes } from '../resources/images.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const pictures: ServerFeature = { routes: pictureServiceRoutes, scenes: sentCards }
