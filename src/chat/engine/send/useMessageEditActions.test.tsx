import { act, renderHook } from '@testing-library/react'
import { createComposerText } from '@/chat/screen/composer/composerText'
import type { ChatMessage } from '../types'
import { useMessageEditActions } from './useMessageEditActions'

test.each([
  ['half a sentence returns when an edit ends', '明天我想', '明天我想'],
  ['otherwise the message’s words stay to go on with', '', '早'],
])('%s', (_, written, after) => {
  const composer = createComposerText(written)
  const { setText, focus } = composer.getState()
  const messages: ChatMessage[] = [{ id: 'u1', role: 'user', type: 'text', content: '早' }]
  const { result } = renderHook(() => useMessageEditActions({ messages, setInput: setText, focus }))
  act(() => result.current.handleStartEdit('u1'))
  expect([composer.getState().text, result.current.editingMessageId]).toEqual(['早', 'u1'])
  act(() => result.current.handleCancelEdit())
  expect([composer.getState().text, result.current.editingMessageId]).toEqual([after, null])
})
