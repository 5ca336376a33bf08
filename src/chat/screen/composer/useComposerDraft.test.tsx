import { act, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { clearAuthSession, saveAuthSession, type SessionUserSnapshot } from '@/auth/sessionRecord'
import {
  readChatDraft,
  requestChatDraftRestore,
  restoreFailedText,
  setUnsentTextsAside,
} from '@/chat/engine/drafts/chatDrafts'
import { ChatComposer } from './ChatComposer'

let arrive: () => void
let close: () => void
let rerender: ReturnType<typeof render>['rerender']

function Composer({ interruptedText }: { interruptedText?: string }) {
  const [input, setInput] = useState('')
  const send = () => {
    setInput('')
    return new Promise<void>((resolve) => (arrive = resolve))
  }
  return <ChatComposer {...{ input, setInput, interruptedText }} draftKey="chat" onSend={send} />
}

const field = () => screen.getByRole<HTMLTextAreaElement>('textbox')
const write = (value: string) => fireEvent.change(field(), { target: { value } })
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const giveBack = (text: string) => {
  let isTaken: boolean | undefined
  act(() => {
    isTaken = requestChatDraftRestore('chat', text)
  })
  return isTaken
}

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers()
  saveAuthSession('token', { id: 'ann', username: 'ann' } as SessionUserSnapshot)
  const shown = render(<Composer />)
  close = shown.unmount
  rerender = shown.rerender
})
afterEach(() => vi.useRealTimers())

test('a text that is being sent stays stored until it has arrived, however long its files take', async () => {
  write('看海')
  fireEvent.click(screen.getByTestId('chat-send-button'))
  await pass(60_000)
  expect(readChatDraft('chat')).toMatchObject({ text: '看海', sending: true })
  arrive()
  await pass(0)
  expect(readChatDraft('chat')).toBeNull()
})

test('the draft is cleared when the text arrives after its page was closed', async () => {
  write('写成周报')
  fireEvent.click(screen.getByTestId('chat-send-button'))
  close()
  arrive()
  await pass(0)
  expect(readChatDraft('chat')).toBeNull()
})

test.each([
  ['is left at once stays on the device', false, 1],
  ['is closed by a sign-out is not kept', true, 0],
])('a text just written on a page that %s', (_, isSignedOut, count) => {
  write('只有我知道的事')
  if (isSignedOut) clearAuthSession()
  close()
  expect(Object.values(localStorage).filter((value) => String(value).includes('只有我知道的事'))).toHaveLength(count)
})

test('a text that is written without a pause is on the device when the session expires', async () => {
  write('看')
  await pass(200)
  write('看海')
  await pass(200)
  expect(readChatDraft('chat')).toMatchObject({ text: '看海' })
})

test('a failed text returns to the field, which gets the focus, unless the field has a newer text', async () => {
  expect(giveBack('看海')).toBe(true)
  await pass(80)
  expect([field().value, document.activeElement]).toEqual(['看海', field()])
  expect(giveBack('爬山')).toBe(false)
  expect(field().value).toBe('看海')
})

test('while an older message is edited, the interrupted text stays the draft', async () => {
  write('先前写的')
  rerender(<Composer interruptedText="先前写的" />)
  write('早，改过的')
  await pass(1_000)
  close()
  expect(readChatDraft('chat')?.text).toBe('先前写的')
})

test('a failed text that exists nowhere else is put above the newer one, once the input method has finished its word', async () => {
  write('第二')
  expect(giveBack('第一句')).toBe(false)
  field().focus()
  fireEvent.compositionStart(field())
  void restoreFailedText('chat', '第一句')
  await pass(1_000)
  expect(field().value).toBe('第二')
  write('第二句')
  fireEvent.compositionEnd(field())
  await pass(100)
  expect(field().value).toBe('第一句\n\n第二句')
})

test('a text that is being sent and one written after it are both kept when the app is closed', async () => {
  write('第一句')
  fireEvent.click(screen.getByTestId('chat-send-button'))
  close()
  render(<Composer />)
  write('第二句')
  await pass(1_000)
  setUnsentTextsAside()
  const kept = Object.values(localStorage).map(String)
  expect(['第一句', '第二句'].map((words) => kept.some((value) => value.includes(words)))).toEqual([true, true])
})
