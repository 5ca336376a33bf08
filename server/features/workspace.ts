import { Hono } from 'hono'
import { webPageCard } from '../assistant/webPageCard.ts'
import { driveFolderRoutes } from '../resources/driveFolders.ts'
import { webPageRoutes } from '../resources/webPages.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const drive: ServerFeature = {
  routes: (world) =>
    new Hono<SignedIn>().route('/drive', driveFolderRoutes(world)).route('/pages', webPageRoutes(world)),
  cards: { webpage: webPageCard },
}
