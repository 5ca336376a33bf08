import { act, renderHook } from '@testing-library/react'
import { createComposerText } from '@/chat/screen/composer/composerText'
import { attachmentDatabase } from '../attachments/attachmentDatabase'
import type { ChatMessage } from '../types'
import { useMessageEditActions } from './useMessageEditActions'

test.each([
  ['when an edit is cancelled, the unfinished text from before is back', '明天我想', '明天我想'],
  ['if there was none, the text of the message stays in the field', '', '早'],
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

test.each([
  ['the field has its text already', '早', '', '早'],
  ['the field has another text', '明天我想', '', '早\n\n明天我想'],
  ['another message is being edited', '', 'u1', '早'],
])('editing a failed question puts its text into the field, also when %s', (_, written, editedId, after) => {
  const composer = createComposerText(written)
  const { setText, focus } = composer.getState()
  const messages: ChatMessage[] = [
    { id: 'u1', role: 'user', type: 'text', content: '晚安' },
    { id: 'user-temp-1', role: 'user', type: 'text', content: '早', error: true },
  ]
  const { result } = renderHook(() => useMessageEditActions({ messages, setInput: setText, focus }))
  act(() => result.current.handleStartEdit(editedId))
  act(() => result.current.handleStartEdit('user-temp-1'))
  expect([composer.getState().text, result.current.editingMessageId]).toEqual([after, null])
})

test('a quote is kept when the page is left, but its text is not stored on the device', async () => {
  localStorage.setItem('userId', 'ann')
  const { setText: setInput, focus } = createComposerText().getState()
  const open = () => renderHook(() => useMessageEditActions({ messages: [], setInput, focus, scope: 'chat:task:1' }))
  const page = open()
  act(() => page.result.current.handleQuote({ id: 'u1', type: 'text', content: '早' }))
  page.unmount()
  const next = open()
  expect(next.result.current.quotedMessage?.content).toBe('早')
  const kept = async () =>
    (await attachmentDatabase.waiting.toArray()).map(({ quoted }) => [quoted?.id, quoted?.content])
  await vi.waitFor(async () => expect(await kept()).toEqual([['u1', '[消息]']]))
  act(() => next.result.current.handleCancelQuote())
  await vi.waitFor(async () => expect(await kept()).toEqual([]))
})
