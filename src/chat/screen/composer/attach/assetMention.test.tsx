import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { useChatAttachments, type ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { ChatComposer } from '../ChatComposer'

const open = vi.fn<ChatAttachments['open']>()
const onSend = vi.fn()

function Composer() {
  const [input, setInput] = useState('')
  const attachments = { ...useChatAttachments(['files', 'drive']), open }
  return <ChatComposer input={input} setInput={setInput} draftKey="chat" onSend={onSend} attachments={attachments} />
}

const field = () => screen.getByRole<HTMLTextAreaElement>('textbox')
const type = (words: string) => {
  for (const letter of words) fireEvent.change(field(), { target: { value: field().value + letter } })
}
const menu = () => screen.queryByRole('listbox', { name: '添加' })

beforeEach(() => {
  localStorage.clear()
  render(<Composer />)
})

test('an "@" at the start of a word opens the menu; choosing an entry removes it from the text again', () => {
  type('a@')
  expect(menu()).toBeNull()
  type(' @网')
  expect(screen.getAllByRole('option')).toHaveLength(1)
  fireEvent.keyDown(field(), { key: 'Enter' })
  expect([open.mock.calls, field().value, onSend.mock.calls]).toEqual([[['drive']], 'a@ ', []])
  fireEvent.change(field(), { target: { value: 'a@ @ 粘贴' } })
  expect(menu()).toBeNull()
})

test('a press outside the menu closes it; one in the text field does not', () => {
  type('@')
  fireEvent.pointerDown(field())
  expect(menu()).toBeTruthy()
  fireEvent.pointerDown(document.body)
  expect(menu()).toBeNull()
})

test('the spaces that an input method puts between syllables keep the menu open; a typed space closes it', () => {
  type('@')
  fireEvent.input(field(), { target: { value: '@wang pan' }, isComposing: true })
  expect(menu()).toBeTruthy()
  fireEvent.input(field(), { target: { value: '@网盘' } })
  expect(screen.getAllByRole('option')).toHaveLength(1)
  type(' ')
  expect(menu()).toBeNull()
})
