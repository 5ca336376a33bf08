import { pictureServiceRoutes } from '../resources/images.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const pictures: ServerFeature = { routes: pictureServiceRoutes }
