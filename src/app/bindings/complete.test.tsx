/*
 * Checks that the bindings and routes are complete. Both tests compare a filtered list with an
 * empty one, so a failure names the missing card types or addresses.
 */
import { isKnownCard } from '@/chat/cards/ChatCard'
import { CHAT_CARD_TYPES } from '@/chat/engine/cards/types'
import { appRouteTable } from '@/core/pages/appRouteTable'
import { isSkillsRoute, isSystemRoute } from '@/core/pages/featureFlags'
import { bindFeatures } from '../bindings'
import { KEPT_TAB_PAGES, PAGES } from '../routes'

test('every type of chat card has a component', () => {
  bindFeatures()
  expect(CHAT_CARD_TYPES.filter((type) => !isKnownCard({ type }))).toEqual([])
})

test('every route of the app leads to a page', () => {
  // Main tabs are kept in a list of their own, so an address counts as found in either place.
  const tabs = KEPT_TAB_PAGES.map(({ route }) => route)
  const isFound = (address: string) => !!PAGES[address] || tabs.includes(address)
  // A build can leave these pages out.
  const isOptional = (address: string) => isSkillsRoute(address) || isSystemRoute(address)
  expect(Object.keys(appRouteTable).filter((address) => !isFound(address) && !isOptional(address))).toEqual([])
})
