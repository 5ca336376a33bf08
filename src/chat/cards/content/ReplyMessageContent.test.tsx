import { act, render, screen } from '@testing-library/react'
import { putChatCard, useChatCardStore } from '@/chat/engine/cards/store'
import type { ChatMessage } from '@/chat/engine/types'
import { registerChatCard } from '../ChatCard'
import { MessageContent } from './MessageContent'

const reply = (fields: Partial<ChatMessage>): ChatMessage => ({ id: 'r', role: 'assistant', type: 'bot', ...fields })
const draw = (fields: Partial<ChatMessage>) => render(<MessageContent message={reply(fields)} />).container

test.each([
  { state: { isStreaming: true, content: '' }, shows: '正在回复' },
  { state: { error: true, content: '' }, shows: '回复失败，请重试' },
  { state: { error: true, content: '还剩两件' }, shows: '还剩两件...回复中断，内容可能不完整' },
  // The card was complete before the interruption, so no dots are added after it.
  { state: { error: true, content: '记好了\n\n[[card:finance:f1]]' }, shows: '记好了回复中断，内容可能不完整' },
  // An incomplete card reference at the end is not shown.
  { state: { error: true, content: '看这个 [[card:to' }, shows: '看这个...回复中断，内容可能不完整' },
  { state: { isStreaming: true, content: '看这个 [[card:to' }, shows: '看这个' },
  { state: { content: '✅ 完成\n- ✔️ 散步' }, shows: '完成散步' },
])('a reply shows its state: $state', ({ state, shows }) => {
  expect(draw(state).textContent!.replace(/\s*\n\s*/g, '')).toBe(shows)
})

test('a card that arrives after the text appears at its place in it', async () => {
  useChatCardStore.getState().clear()
  registerChatCard('todo', ({ card }) => <section>{String(card.title)}</section>)
  const container = draw({ type: 'text', content: '先看这个\n[[card:todo:t1]]\n再说' })
  expect(container.textContent).toBe('先看这个再说')
  act(() => putChatCard({ type: 'todo', id: 't1', title: '沿江散步' }))
  expect(container.textContent).toBe('先看这个沿江散步再说')
})

test('a picture that is being generated has its space reserved, and the seconds are counted', () => {
  vi.useFakeTimers()
  const container = draw({ isStreaming: true, content: '', pendingImage: { size: '720x1280', contentAtStart: 0 } })
  const { style } = screen.getByRole('status', { name: '正在生成图片' })
  expect([style.width, style.maxHeight]).toEqual(['180px', '320px'])
  expect(container.textContent).toBe('正在生成图片…通常需要 10–20 秒')
  act(() => void vi.advanceTimersByTime(14_000))
  expect(container.textContent).toContain('已等待 14s')
  vi.useRealTimers()
})
