/*
 * Binds the features, then expects an empty list of card types without a component.
 */
import { isKnownCard } from '@/chat/cards/ChatCard'
import { CHAT_CARD_TYPES } from '@/chat/engine/cards/types'
import { bindFeatures } from '../bindings'

test('some feature draws each kind of card', () => {
  bindFeatures()
  expect(CHAT_CARD_TYPES.filter((type) => !isKnownCard({ type }))).toEqual([])
})
