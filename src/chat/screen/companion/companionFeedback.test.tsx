import { renderHook } from '@testing-library/react'
import type { ChatMessage } from '@/chat/engine/types'
import { useCompanionCues } from '@/companion/companionCues'
import { useCompanionFeedback } from './useCompanionFeedback'

const cue = () => {
  const { feedback } = useCompanionCues.getState()
  useCompanionCues.setState({ feedback: null })
  return feedback?.action
}
const jotting = (fields: Partial<ChatMessage>) =>
  ({ id: 'user-temp-1', type: 'text', role: 'user', ...fields }) as ChatMessage

test.each([
  ['arrives, under another id', [jotting({ id: 'm9', rowId: 'user-temp-1' })], 'save'],
  ['is refused', [jotting({ error: true })], 'notice'],
  ['goes back into the field', [], 'notice'],
])('the companion reacts to a jotting that %s', (what, after, expected) => {
  window.history.replaceState(null, '', `/notes?${encodeURIComponent(what)}`)
  const old = jotting({ id: 'm1' })
  const { rerender } = renderHook((messages: ChatMessage[]) => useCompanionFeedback({ messages }), {
    initialProps: [old],
  })
  rerender([old, jotting({ sending: true })])
  expect(cue()).toBeUndefined()
  rerender([old, ...after])
  expect(cue()).toBe(expected)
})
