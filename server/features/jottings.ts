import { Hono } from 'hono'
import { openPlaceRoutes, placeRoutes } from '../jottings/places.ts'
import { jottingNews } from '../resources/notes.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const jottings: ServerFeature = {
  openRoutes: openPlaceRoutes,
  routes: (world) => new Hono<SignedIn>().route('/', jottingNews(world)).route('/', placeRoutes(world)),
}
