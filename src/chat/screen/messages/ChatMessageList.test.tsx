import { act, fireEvent, render, screen } from '@testing-library/react'
import { toast } from 'sonner'
import { registerNotice } from '@/chat/cards/content/noticeSlot'
import type { ChatMessage } from '@/chat/engine/types'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { ChatMessageList, type ChatMessageListProps } from './ChatMessageList'
import { registerMessageSlots, type MessageActionsProps } from './messageSlots'

const at = (minute: number, second = 0) => new Date(2026, 2, 12, 21, minute, second).toISOString()
const message = (id: string, fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  role: 'user',
  type: 'text',
  content: id,
  timestamp: at(0),
  ...fields,
})
const reply = (id: string, fields: Partial<ChatMessage> = {}) =>
  message(id, { role: 'assistant', type: 'bot', streamId: 'stream', ...fields })

const drawn = vi.fn<(id: string) => void>()
function Actions({ item, onRegenerate }: MessageActionsProps) {
  'use no memo'
  drawn(item.message.id)
  return (
    <>
      {onRegenerate && <button onClick={onRegenerate}>重新生成</button>}
      {item.onDelete && <button onClick={() => item.onDelete!(item.message.id)}>删除 {item.message.id}</button>}
    </>
  )
}
registerMessageSlots({ Actions })

const row = (id: string) => document.querySelector(`[data-message-id="${id}"]`)
/** Passes new functions at each render, as pages do. This must not render the rows again. */
const list = (messages: ChatMessage[], props: Partial<ChatMessageListProps> = {}) => (
  <ChatMessageList messages={messages} onQuote={() => {}} onRegenerate={() => {}} {...props} />
)

test('a step of a streaming reply renders only its own row; a keystroke in the composer renders none', () => {
  const older = [message('a'), message('b', { type: 'image', imageUrl: '/b.webp' }), message('c')]
  const { rerender } = render(list([...older, reply('temp', { content: '一' })]))
  drawn.mockClear()
  rerender(list([...older, reply('temp', { content: '一二' })]))
  expect(drawn.mock.calls).toEqual([['temp']])
  rerender(list(older))
  drawn.mockClear()
  rerender(list(older))
  expect(drawn).not.toHaveBeenCalled()
})

test('the delete confirmation closes after the deletion, even if the list is empty then', async () => {
  const onPermanentDelete = () => {
    rerender(list([], { onPermanentDelete }))
    return Promise.resolve()
  }
  const { rerender } = render(list([message('a')], { onPermanentDelete }))
  fireEvent.click(screen.getByText('删除 a'))
  await act(async () => fireEvent.click(screen.getByRole('button', { name: '删除' })))
  rerender(list([message('b')], { onPermanentDelete }))
  expect(screen.queryByRole('alertdialog')).toBeNull()
})

test('a system message with a notice type is shown as a card, others as small text', () => {
  registerNotice(({ noticeType }) => <article>{noticeType}</article>)
  const system = { role: 'system', content: '记得喝水' } as const
  render(list([message('a', { ...system, noticeType: 'goal_reminder' }), message('b', system)]))
  expect([screen.getByRole('article').textContent, screen.getAllByText('记得喝水').length]).toEqual([
    'goal_reminder',
    1,
  ])
})

test('a reply keeps its row when it gets its id from the server', () => {
  const { rerender } = render(list([reply('temp')]))
  const before = row('temp')
  rerender(list([reply('server-1')]))
  expect(row('server-1')).toBe(before)
})

test('only the last reply can be regenerated, and not if it has saved a bill', () => {
  const regenerate = vi.fn()
  const failed = { error: true, streamId: undefined }
  const later = message('card', { role: 'assistant', type: 'card' })
  const { rerender } = render(list([reply('old', failed), reply('new', failed), later], { onRegenerate: regenerate }))
  fireEvent.click(screen.getByText('重新生成'))
  expect(regenerate).toHaveBeenCalledWith('new')
  rerender(list([reply('old', failed), reply('new', { ...failed, savedFinanceIds: ['f'] })]))
  expect(screen.queryByText('重新生成')).toBeNull()
})

test('the time is shown above the first message of a minute', () => {
  vi.setSystemTime(new Date(2026, 2, 13, 8))
  render(list([message('a'), message('b', { timestamp: at(0, 59) }), message('c', { timestamp: at(1) })]))
  expect(screen.getAllByText(/昨天/).map(({ textContent }) => textContent)).toEqual(['昨天 21:00', '昨天 21:01'])
  vi.useRealTimers()
})

test('the image viewer shows all pictures of the conversation, and thumbnails until they have loaded', () => {
  const pictures = (id: string, urls: string[]) => {
    const imageFiles = urls.map((url) => ({ id: url, thumbnailUrl: `small ${url}` }))
    return message(id, { type: 'image', content: '', imageUrls: urls, imageFiles })
  }
  render(list([pictures('a', ['1', '2']), message('b'), pictures('c', ['3']), pictures('d', ['4', '5', '6'])]))
  fireEvent.click(screen.getAllByLabelText(/^(查看图片|图片 \d)$/)[4]!)
  const { state } = useImageViewerStore.getState()
  expect([state?.url, state?.index, state?.urls]).toEqual(['5', 4, ['1', '2', '3', '4', '5', '6']])
  expect(state?.metadataList?.[4]?.thumbnailSrc).toBe('small 5')
})

test('in selection mode, a tap only selects the message', () => {
  const onToggleSelect = vi.fn()
  const messages = [message('a'), message('b'), message('c', { sending: true })]
  render(list(messages, { selectionMode: true, selectedMessageIds: ['a'], onToggleSelect }))
  fireEvent.click(screen.getByLabelText('取消选择'))
  fireEvent.click(screen.getByLabelText('选择该消息'))
  fireEvent.click(row('c')!)
  expect(onToggleSelect.mock.calls).toEqual([['a'], ['b']])
})

test('a view between the messages is shown at its index, or at the end of a shorter list', () => {
  const text = (messages: ChatMessage[], index: number) => {
    const renderBetween = { index, node: <p>中间</p> }
    const view = render(list(messages, { renderBetween, renderTail: <p>末尾</p>, emptySlot: <p>空</p> }))
    const shown = [...view.container.querySelectorAll('p')].map(({ textContent }) => textContent)
    view.unmount()
    return shown.filter((each) => /^[ab中末空]/.test(each ?? '')).join(' ')
  }
  expect(text([], 0)).toBe('中间 空')
  expect(text([message('a'), message('b')], 1)).toBe('a 中间 b 末尾')
  expect(text([message('a')], 9)).toBe('a 中间 末尾')
})

test('a view between the messages keeps its state when a message is added, and is inert in selection mode', () => {
  const between = (index: number) => ({ index, node: <details>中间</details> })
  const { rerender } = render(list([], { renderBetween: between(0) }))
  const view = screen.getByText('中间')
  rerender(list([message('a')], { renderBetween: between(0) }))
  rerender(list([message('old'), message('a')], { renderBetween: between(2) }))
  rerender(list([message('old'), message('a'), message('b')], { renderBetween: between(2), selectionMode: true }))
  expect(screen.getByText('中间')).toBe(view)
  expect(view.closest('[inert]')).not.toBeNull()
  expect(row('b')!.closest('[inert]')).toBeNull()
})

test('a message is deleted only after a confirmation, which stays open when the deletion fails', async () => {
  const onPermanentDelete = vi.fn().mockRejectedValueOnce(new Error('')).mockResolvedValueOnce(undefined)
  const complain = vi.spyOn(toast, 'error')
  render(list([message('a', { content: '好'.repeat(150) })], { onPermanentDelete }))
  fireEvent.click(screen.getByText('删除 a'))
  screen.getByText(`「${'好'.repeat(100)}」将永久删除。`)
  const confirm = () => act(async () => fireEvent.click(screen.getByRole('button', { name: '删除' })))
  await confirm()
  expect(complain).toHaveBeenCalledWith('删除消息失败，请重试')
  await confirm()
  expect(onPermanentDelete).toHaveBeenCalledTimes(2)
  expect(screen.queryByText('永久删除这条消息？')).toBeNull()
})

test('a message that gets its server id while the delete confirmation is open is deleted by that id', async () => {
  const onPermanentDelete = vi.fn().mockResolvedValue(undefined)
  const { rerender } = render(list([message('temp')], { onPermanentDelete }))
  fireEvent.click(screen.getByText('删除 temp'))
  rerender(list([message('server-1', { rowId: 'temp' })], { onPermanentDelete }))
  await act(async () => fireEvent.click(screen.getByRole('button', { name: '删除' })))
  expect(onPermanentDelete).toHaveBeenCalledWith('server-1')
})

test('the delete confirmation masks secrets', () => {
  render(list([message('a', { content: '密码：Hunter2secret!' })], { onPermanentDelete: vi.fn() }))
  fireEvent.click(screen.getByText('删除 a'))
  expect(screen.getByText(/将永久删除/).textContent).toMatch(/^「密码：(?!.*Hunter2secret)/)
})

test('a message that fails to render affects only its own row, until a valid copy arrives', () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const odd = message('b', { content: '乙', references: [null] as never })
  const { rerender } = render(list([message('a'), odd, message('c')]))
  expect(document.body.textContent).toMatch(/a.*这条消息暂时无法显示.*c/)
  rerender(list([message('a'), message('b', { content: '乙' }), message('c')]))
  expect(document.body.textContent).toMatch(/a.*乙.*c/)
})

it('a new reply keeps its height over a reload, although its id has changed', () => {
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(390)
  const height = vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 390, 640))
  const list = (replyId: string) => (
    <ChatMessageList
      messages={[
        { id: 'q1', role: 'user', type: 'text', content: '画一张图表' },
        { id: replyId, role: 'assistant', type: 'text', content: '好了' },
      ]}
    />
  )
  const { unmount } = render(list('bot-temp-1'))
  window.dispatchEvent(new Event('pagehide'))
  unmount()
  height.mockRestore()
  render(list('m2'))
  expect(row('m2')!.getAttribute('style')).toContain('640px')
  fireEvent.click(row('m2')!)
  expect(row('m2')!.getAttribute('style') ?? '').not.toContain('640px')
})
