/*
 * Builds one feature whose two route groups share the same `world`, together with its cards and
 * card records.
 */
import { Hono } from 'hono'
import { webPageRoutes, type WebPage } from '../resources/webPages.ts'
import { WEB_PAGE_CARDS } from '../scenes/webPageCards.ts'
import type { SignedIn } from '../session.ts'
import { customWorkspaceRoutes } from '../workspace/customWorkspace.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const workspace: ServerFeature = {
  routes: (world) =>
    new Hono<SignedIn>().route('/pages', webPageRoutes(world)).route('/custom-workspace', customWorkspaceRoutes(world)),
  cards: WEB_PAGE_CARDS,
  cardRecords: { webPages: (_, { title, privacy }: WebPage) => ({ title: privacy ? '' : title }) },
}
