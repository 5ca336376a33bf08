import { fireEvent, render, screen } from '@testing-library/react'
import { formatMessageTime } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { ChatMessageItem, type ChatMessageItemProps } from './ChatMessageItem'
import { describeSteering } from './JobSteeringStatus'

const draw = (fields: Partial<ChatMessage>, props: Partial<ChatMessageItemProps> = {}) =>
  render(<ChatMessageItem message={{ id: 'm', role: 'user', type: 'text', content: '好', ...fields }} {...props} />)

test('a failed recording can be sent again, a failed text only says so', () => {
  const onRetryVoice = vi.fn()
  const { unmount } = draw({ error: true }, { onRetryVoice })
  screen.getByLabelText('发送失败')
  expect(screen.queryByText('重发')).toBeNull()
  unmount()
  draw({ error: true, type: 'voice' }, { onRetryVoice })
  fireEvent.click(screen.getByText('重发'))
  expect(onRetryVoice).toHaveBeenCalledOnce()
})

test('a quote opens its message, and masks secrets', () => {
  const onOpenQuotedMessage = vi.fn()
  const quotedMessage = { id: 'q', role: 'assistant', type: 'text', content: '**密码**：Hunter2secret!' } as const
  draw({ quotedMessage }, { onOpenQuotedMessage })
  const block = screen.getByTestId('quoted-message-block')
  expect(block.textContent).toMatch(/^岚汐的消息密码：/)
  expect(block.textContent).not.toContain('Hunter2secret')
  fireEvent.keyDown(block, { key: 'Enter' })
  expect(onOpenQuotedMessage).toHaveBeenCalledWith(quotedMessage)
})

test.each<[string, Partial<ChatMessage>]>([
  ['as it was quoted here', { content: '[图片]', thumbnailUrl: '/t.webp' }],
  ['as the server sends it', { content: '', imageUrl: '/t.webp' }],
])('a quoted picture is shown without text, %s', (_, quoted) => {
  draw({ quotedMessage: { role: 'user', type: 'image', ...quoted } })
  expect(screen.getByTestId('quoted-message-block').textContent).toBe('你的消息')
  expect(screen.getByAltText('引用的图片')).toBeTruthy()
})

test('attached drive files show their type, duration and size', () => {
  const references = [
    { id: 'r', type: 'audio', fileId: 'r', filename: '江边.m4a', duration: 75.4, size: 1536 },
    { id: 's', type: 'file', fileId: 's', filename: '计划.pdf', size: 2_621_440 },
  ]
  draw({ references })
  screen.getByText('网盘 · 音频 · 01:15 · 2 KB')
  screen.getByText('网盘 · 文档 · 2.5 MB')
})

test.each([
  [{ status: 'rejected', error: '本轮已结束，转入下一轮' }, '已转入下一轮'],
  [{ status: 'expired' }, '未接收'],
  [{ status: 'applied', appliedStep: 3 }, '已接收 · 第 3 步生效'],
  [{ status: 'applied' }, '已接收 · 已生效'],
  [{ status: 'pending' }, '待接收'],
  [{ status: 'read' }, '已接收 · 处理中'],
])('an instruction for a running task shows its status: %o', (steering, text) => {
  expect(describeSteering(steering).text).toBe(text)
})

test.each([
  [new Date(2026, 2, 12, 9, 7), '09:07'],
  [new Date(2026, 2, 11, 23, 50), '昨天 23:50'],
  [new Date(2026, 0, 3, 8, 0), '1月3日 08:00'],
  [new Date(2025, 0, 3, 8, 0), '2025年1月3日 08:00'],
])('times are as short as they can be: %s', (time, text) => {
  expect(formatMessageTime(time.toISOString(), '2026-03-12')).toBe(text)
  expect(formatMessageTime('刚刚', '2026-03-12')).toBe('')
})
