import { act, createEvent, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { Zap } from 'lucide-react'
import { useState } from 'react'
import { registerChatCard } from '@/chat/cards/ChatCard'
import type { Conversation } from '@/chat/engine/Conversation'
import { chatHistoryCache } from '@/chat/engine/history/chatHistoryCache'
import { useAssistantConversation } from '@/chat/engine/useAssistantConversation'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { db } from '@/localdata/db'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { addMessage } from '../../../server/messages'
import { nextTranscripts } from '../../../server/services/fakeRecognition'
import { createTestServer } from '../../../server/testServer'
import { ChatView } from './ChatView'
// The chat loads this module lazily. It is imported here, so that the first test doesn't time out on a busy machine.
import './messages/ChatMessageList'

let server: ReturnType<typeof createTestServer>
/** Responses whose URL contains `path` are delayed until `until` resolves. */
let held: { path: string; until: Promise<void>; isAsked?: boolean } | undefined

const AssistantChat = () => (
  <ChatView conversation={useAssistantConversation({ sessionId: 'chat' })} showHeader={false} />
)

function hold(path: string): () => void {
  let release!: () => void
  held = { path, until: new Promise((resolve) => (release = resolve)) }
  return release
}

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  server = createTestServer()
  held = undefined
  localStorage.clear()
  chatHistoryCache.clear()
  await db.chatSnapshots.clear()
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const isHeld = held && url.includes(held.path)
    const answer = await server.fetch(url, init)
    if (isHeld) {
      held!.isAsked = true
      await held!.until
    }
    return answer
  })
  const { token, user } = await server.signIn()
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
})

function GoalCard() {
  const [isDecided, setIsDecided] = useState(false)
  return <button onClick={() => setIsDecided(true)}>{isDecided ? '已决定' : '决定'}</button>
}

afterEach(() => vi.useRealTimers())

const ask = (text: string) => {
  fireEvent.change(screen.getByRole('textbox'), { target: { value: text } })
  fireEvent.click(screen.getByTestId('chat-send-button'))
}
const bubbles = (text: string) => screen.queryAllByText(text, { selector: 'p' })
const rowOf = (element: HTMLElement) => element.closest<HTMLElement>('[data-message-id]')!
/** Makes the chat ask for new messages at once, instead of up to 15 seconds later. */
const poll = () => act(() => void window.dispatchEvent(new Event('agent-task-started')))

test('a card keeps its state when the server’s copy replaces the local message', async () => {
  registerChatCard('goal', () => <GoalCard />)
  render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
  ask('#card goal')
  fireEvent.click(await screen.findByText('决定'))
  const card = screen.getByText('已决定')
  expect(rowOf(card).dataset.messageId).toMatch(/^card-/)
  await waitFor(() => expect(screen.queryByTitle('停止回复')).toBeNull())
  poll()
  await waitFor(() => expect(rowOf(card).dataset.messageId).not.toMatch(/^card-/))
  expect(screen.getAllByText('已决定')).toEqual([card])
})

test('a question asked while the first page of the history is loading stays in the list', async () => {
  const release = hold('/ai/chat-history?')
  render(<AssistantChat />)
  await waitFor(() => expect(held!.isAsked).toBe(true))
  ask('在吗')
  await waitFor(() => expect(server.records('messages', localStorage.getItem('userId')!)).toHaveLength(2))
  await waitFor(() => expect(bubbles('在吗')).toHaveLength(1))
  const question = rowOf(bubbles('在吗')[0]!)
  await act(async () => release())
  await screen.findByText(/有什么想和我聊聊/)
  expect([bubbles('在吗').length, question.isConnected]).toEqual([1, true])
})

test('an answer that ends in the next minute gets no second time line above it', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 12, 21, 0, 59) })
  server.world.pace = 0.5
  render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
  ask('在吗')
  await waitFor(() => expect(server.records('messages', localStorage.getItem('userId')!)).toHaveLength(1))
  vi.setSystemTime(new Date(2026, 2, 12, 21, 1, 1))
  await waitFor(() => expect(screen.queryByTitle('停止回复')).toBeNull())
  const times = Array.from(document.querySelectorAll('[data-time-line]'), ({ textContent }) => textContent)
  expect(times).toEqual(['21:00'])
})

test('messages that were written in another tab during a reply are below it, before and after a reload', async () => {
  const userId = localStorage.getItem('userId')!
  const shown = () => [...document.querySelectorAll('[data-message-id] p')].map(({ textContent }) => textContent)
  const { unmount } = render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
  server.world.pace = 0.05
  ask('#slow')
  await waitFor(() => expect(server.records('messages', userId)).toHaveLength(1))
  addMessage(server.world, userId, { sessionId: 'chat', content: '买菜' })
  poll()
  await waitFor(() => expect(bubbles('买菜')).toHaveLength(1))
  await waitFor(() => expect(screen.queryByTitle('停止回复')).toBeNull(), { timeout: 5_000 })
  const order = ['#slow', expect.stringContaining('抱歉，让你久等了'), '买菜']
  await waitFor(() => expect(shown().slice(-3)).toEqual(order))
  unmount()
  chatHistoryCache.clear()
  await db.chatSnapshots.clear()
  render(<AssistantChat />)
  await waitFor(() => expect(shown().slice(-3)).toEqual(order))
})

test('a chat on another page also receives the reply that it waits for', async () => {
  const userId = localStorage.getItem('userId')!
  const said = { source: 'chat', sessionId: 'chat', type: 'text' } as const
  addMessage(server.world, userId, { ...said, role: 'user', content: '在吗' })
  window.history.pushState(null, '', '/goals')
  onTestFinished(() => window.history.pushState(null, '', '/'))
  vi.useFakeTimers()
  render(<AssistantChat />)
  await waitFor(() => expect(bubbles('在吗')).toHaveLength(1))
  addMessage(server.world, userId, { ...said, role: 'assistant', content: '在的' })
  await act(() => vi.advanceTimersByTimeAsync(6_000))
  await screen.findByText('在的')
})

test('a question whose answer is stopped before it begins is shown once, and not as sending for ever', async () => {
  render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
  const release = hold('/ai/chat/stream')
  const askedAt = performance.now()
  ask('算了')
  const button = await screen.findByTitle('停止回复')
  const tap = (timeStamp: number) =>
    fireEvent(button, Object.defineProperty(createEvent.click(button), 'timeStamp', { value: timeStamp }))
  // The second half of a double tap on "send" must not stop the reply.
  tap(askedAt + 100)
  expect(screen.getByTitle('停止回复')).toBe(button)
  tap(performance.now() + 500)
  await waitFor(() => expect(rowOf(bubbles('算了')[0]!).dataset.messageId).not.toMatch(/^user-temp/))
  release()
  poll()
  expect([bubbles('算了').length, screen.queryByLabelText('发送失败')]).toEqual([1, null])
})

test('a failed question is still shown after a reload, and only once when it is sent again', async () => {
  const mend = server.fail({ path: '/ai/chat/stream', drop: true })
  const before = render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
  ask('爬山吗')
  await screen.findByLabelText('发送失败')
  mend()
  before.unmount()
  render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
  await screen.findByLabelText('发送失败')
  ask('爬山吗')
  await waitFor(() => expect(server.records('messages', localStorage.getItem('userId')!)).toHaveLength(2))
  await waitFor(() => expect(screen.queryByLabelText('发送失败')).toBeNull())
  expect(bubbles('爬山吗')).toHaveLength(1)
})

test('when a background task ends, a toast says so and the result replaces the pending card', async () => {
  registerChatCard('diary_pending', () => <p>正在整理日记</p>)
  registerChatCard('diary', () => <p>今天的日记</p>)
  const told = vi.spyOn(earlyToast, 'info')
  server.world.pace = 0.01
  render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
  ask('#task')
  await screen.findByText('正在整理日记')
  await waitFor(() => expect(told).toHaveBeenCalledOnce())
  expect(told.mock.calls[0]![0]).toBe('✨ 管家已帮你整理好今天的日记，快来看看吧')
  await screen.findByText('今天的日记')
  expect(screen.queryByText('正在整理日记')).toBeNull()
})

test('when a background task fails, a toast says so and the pending card disappears', async () => {
  registerChatCard('diary_pending', () => <p>正在整理日记</p>)
  const told = vi.spyOn(earlyToast, 'error')
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(server.world.records.table('diaries'), 'insert').mockImplementation(() => {
    throw new Error('disk is full')
  })
  render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
  ask('#task')
  await waitFor(() => expect(told).toHaveBeenCalledOnce())
  expect(told.mock.calls[0]![0]).toBe('日记没有整理成，请稍后再试')
  await waitFor(() => expect(screen.queryByText('正在整理日记')).toBeNull())
})

test('a voice message is answered once when a second attempt to transcribe it succeeds', async () => {
  const userId = localStorage.getItem('userId')!
  const { id } = server.world.records.table('media').insert(userId, { type: 'audio', mimeType: 'audio/webm' })
  nextTranscripts.set(id, ['明天三点提醒我取快递'])
  addMessage(server.world, userId, { type: 'voice', audioFileId: id, content: '识别失败', voiceText: '识别失败' })
  render(<AssistantChat />)
  fireEvent.click(await screen.findByText('重新识别'))
  await waitFor(() => expect(server.records('todos', userId)).toMatchObject([{ title: '取快递' }]))
  await waitFor(() => expect(screen.queryByTitle('停止回复')).toBeNull())
  expect(server.records('messages', userId)).toMatchObject([
    { type: 'voice', content: '明天三点提醒我取快递' },
    { role: 'assistant', type: 'text' },
    { role: 'assistant', type: 'card' },
  ])
})

test('a search result scrolls to a message far back; a tap on the quote of a deleted message says that it is gone', async () => {
  Element.prototype.scrollIntoView = vi.fn()
  const say = async (content: string, quotedMessageId?: string) =>
    apiClient.post<{ id: string }>('/messages/text', { content, source: 'chat', sessionId: 'chat', quotedMessageId })
  const { id } = await say('很久以前')
  for (let count = 0; count < 40; count += 1) await say(`第 ${count} 条`)
  // Move the clock by a minute. Otherwise the first poll, which returns the messages of the last seconds, could load
  // "很久以前" before the search result is opened.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  const quoted = { id: 'gone', role: 'user' as const, content: '不在了' }
  const onHighlighted = vi.fn()
  function Chat() {
    const conversation = useAssistantConversation({ sessionId: 'chat' })
    const messages = conversation.messages.map((message) => ({ ...message, quotedMessage: quoted }))
    return (
      <ChatView conversation={{ ...conversation, messages }} highlightMessageId={id} onHighlighted={onHighlighted} />
    )
  }
  render(<Chat />)
  await screen.findByText('第 39 条')
  expect(screen.queryByText('很久以前')).toBeNull()
  await waitFor(() => expect(onHighlighted).toHaveBeenCalledWith(id))
  expect(rowOf(screen.getByText('很久以前')).className).toContain('search-highlight')
  fireEvent.click(screen.getAllByTestId('quoted-message-block')[0]!)
  await screen.findByText('引用的消息已删除或不可见')
})

test('a chat opened with a diary sends it once, and shows a readable sentence in place of the text for the assistant', async () => {
  registerChatCard('diary', ({ card }) => <p>{`卡片 ${String(card.content)}`}</p>)
  const Chat = ({ content = '今天去了海边' }) => {
    const initialCard = { type: 'diary', id: 'd', date: '2026-03-12', content } as const
    return <ChatView conversation={useAssistantConversation({ sessionId: 'chat', initialCard })} showHeader={false} />
  }
  const { unmount } = render(<Chat />)
  await screen.findByText('分享了一篇日记：今天去了海边')
  await waitFor(() => expect(server.records('messages', localStorage.getItem('userId')!)).toHaveLength(2))
  expect(server.records('messages', localStorage.getItem('userId')!)[0]!.content).toMatch(/^\[日记卡片\]/)
  poll()
  await waitFor(() =>
    expect(rowOf(bubbles('分享了一篇日记：今天去了海边')[0]!).dataset.messageId).not.toMatch(/-temp-/),
  )
  expect(screen.queryByText(/\[日记卡片\]/)).toBeNull()
  unmount()
  await waitFor(async () => expect(await db.chatSnapshots.count()).toBe(1))
  // The next visit first shows the messages that are stored on the device, then those from the server.
  const release = hold('/ai/chat-history?')
  const { rerender } = render(<Chat />)
  await screen.findByText('卡片 今天去了海边')
  await act(async () => release())
  await act(() => new Promise((done) => setTimeout(done, 50)))
  // The diary has been changed on another device.
  rerender(<Chat content="今天去了江边" />)
  await screen.findByText('卡片 今天去了江边')
  expect(screen.getAllByText(/^卡片/)).toHaveLength(1)
  expect(server.records('messages', localStorage.getItem('userId')!)).toHaveLength(2)
})

test.each([0, 0.2])(
  'an answer that was only lost on the network is not generated a second time, at pace %d',
  async (pace) => {
    server.world.pace = pace
    render(<AssistantChat />)
    await screen.findByText(/有什么想和我聊聊/)
    ask('#break-after')
    fireEvent.click(await screen.findByText('重新生成'))
    await screen.findByText(/不过我说完了/)
    await waitFor(() => expect(screen.queryByTitle('停止回复')).toBeNull())
    expect(server.records('messages', localStorage.getItem('userId')!)).toHaveLength(2)
  },
)

test.each([
  ['#refuse', '小汐正在休息，请稍后再试', 0],
  ['#error', '让我看看...', 1],
])(
  'after the question %s is deleted, its failed answer offers no retry, which would ask the previous question again',
  async (words, said, count) => {
    render(<AssistantChat />)
    await screen.findByText(/有什么想和我聊聊/)
    ask('午餐花了32元')
    await screen.findByText(/记好了/)
    await waitFor(() => expect(screen.queryByTitle('停止回复')).toBeNull())
    ask(words)
    await screen.findByText('重新生成')
    fireEvent.contextMenu(bubbles(words)[0]!)
    fireEvent.click(await screen.findByRole('button', { name: '删除' }))
    fireEvent.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name: '删除' }))
    await waitFor(() => expect(bubbles(words)).toEqual([]))
    expect([screen.queryAllByText(said).length, screen.queryByText('重新生成')]).toEqual([count, null])
  },
)

test('a question that fails to be sent leaves an earlier interrupted answer unchanged', async () => {
  render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
  ask('#error')
  await screen.findByText('回复中断，内容可能不完整')
  server.fail({ path: '/ai/chat/stream', drop: true })
  const field = screen.getByRole('textbox')
  fireEvent.change(field, { target: { value: '在吗' } })
  fireEvent.keyDown(field, { key: 'Enter' })
  await screen.findByLabelText('发送失败')
  screen.getByText('回复中断，内容可能不完整')
})

test('a screen reader announces a reply once, when it is complete', async () => {
  render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
  const live = document.querySelector('[aria-live="polite"]')!
  const heard: string[] = []
  new MutationObserver(() => heard.push(live.textContent!)).observe(live, {
    childList: true,
    subtree: true,
    characterData: true,
  })
  ask('今天有点累')
  await waitFor(() => expect(live.textContent).toMatch(/。$/))
  expect(heard.filter(Boolean)).toEqual([live.textContent])
})

test('a conversation needs only `messages` and `send`; a text that `send` rejects returns to the field', async () => {
  const send = vi.fn<Conversation['send']>()
  const conversation: Conversation = { key: 'task:1', messages: [], isInitializing: false, send }
  render(<ChatView conversation={conversation} emptyMessage="说说要做什么" showHeader={false} />)
  screen.getByText('说说要做什么')
  expect([screen.queryByTestId('chat-attach-button'), screen.queryByTestId('chat-voice-button')]).toEqual([null, null])
  const field = screen.getByRole<HTMLTextAreaElement>('textbox')
  send.mockImplementationOnce(async ({ onShown }) => {
    onShown!()
    throw new Error('任务已结束')
  })
  ask('整理照片')
  expect(field.value).toBe('')
  await waitFor(() => expect(field.value).toBe('整理照片'))
  send.mockResolvedValueOnce(undefined)
  ask('整理照片')
  await waitFor(() => expect(field.value).toBe(''))
})

test('a host can add menu entries and its own skills, which are sent with the message', async () => {
  const send = vi.fn(async () => undefined)
  const run = vi.fn()
  function TaskChat() {
    const [selected, setSelected] = useState<{ slug: string; name: string }[]>([])
    const animation = { slug: 'animation', name: '动画' }
    return (
      <ChatView
        conversation={{ key: 'task', messages: [], isInitializing: false, takesAttachments: true, send }}
        attachEntries={[{ label: '快捷消息', icon: Zap, run }]}
        skills={{ selected, open: () => setSelected([animation]), remove: () => setSelected([]) }}
        showHeader={false}
      />
    )
  }
  render(<TaskChat />)
  const choose = async (name: string) => {
    fireEvent.click(await screen.findByRole('button', { name: '添加附件' }))
    fireEvent.click(await screen.findByRole('menuitem', { name }))
  }
  await choose('快捷消息')
  expect(run).toHaveBeenCalledOnce()
  await choose('技能')
  expect(await screen.findByRole('button', { name: '移除技能 动画' })).toBeTruthy()
  fireEvent.change(screen.getByRole('textbox'), { target: { value: '做一段片头' } })
  fireEvent.click(screen.getByTestId('chat-send-button'))
  await waitFor(() => expect(send).toHaveBeenCalledWith(expect.objectContaining({ skillSlugs: ['animation'] })))
})

test('a reply whose connection dies silently is completed with the answer that the server saved', async () => {
  const { fetch } = globalThis
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const answer = await fetch(url, init)
    if (!url.includes('/ai/chat/stream')) return answer
    const [beginning] = /^[^]*?"content"[^]*?\n\n/.exec(await answer.text())!
    return new Response(new ReadableStream({ start: (body) => body.enqueue(new TextEncoder().encode(beginning)) }))
  })
  render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
  ask('今天有点累')
  const saved = () => server.records('messages', localStorage.getItem('userId')!)
  await waitFor(() => expect(saved()).toHaveLength(2))
  const answer = String(saved()[1]!['content'])
  const growing = () => document.querySelector('[data-message-id^="bot-temp"]')
  await waitFor(() => expect(growing()?.textContent).toContain(answer.slice(0, 3)))
  vi.useFakeTimers({ shouldAdvanceTime: true })
  poll()
  await waitFor(() => expect(bubbles(answer)).toHaveLength(1))
  screen.getByTitle('停止回复')
  // The saved answer replaces the reply after five seconds without new text. A poll in between must not restart
  // these five seconds.
  await act(() => vi.advanceTimersByTimeAsync(3_000))
  poll()
  await act(() => vi.advanceTimersByTimeAsync(2_500))
  const shown = bubbles(answer).filter((words) => words.closest('[data-message-id]'))
  expect([shown.length, growing()]).toEqual([1, null])
  expect(screen.queryByTitle('停止回复')).toBeNull()
})
