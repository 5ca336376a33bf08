import { openPlaceRoutes, placeRoutes } from '../jottings/places.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const jottings: ServerFeature = {
  openRoutes: openPlaceRoutes,
  routes: placeRoutes,
}
