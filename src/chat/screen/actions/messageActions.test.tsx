import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { putChatCard } from '@/chat/engine/cards/store'
import { readAloudText } from '@/chat/engine/summaries/readAloudText'
import type { ChatMessage } from '@/chat/engine/types'
import { MessageActionBar } from './MessageActionBar'

const reply = (fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id: 'reply',
  role: 'assistant',
  type: 'bot',
  content: '晚安',
  ...fields,
})
const show = (fields: Partial<ChatMessage> = {}, onRegenerate?: () => void) => {
  render(<MessageActionBar item={{ message: reply(fields) }} onRegenerate={onRegenerate} />)
  return screen.queryAllByRole('button').map(({ title, textContent }) => title || textContent)
}

test.each<[string, Partial<ChatMessage>, string[]]>([
  ['a finished reply', {}, ['朗读', '点赞', '点踩', '重新生成']],
  ['a reply that is still streaming', { isStreaming: true }, ['重新生成']],
  ['a failed reply', { error: true }, ['重新生成']],
  ['a greeting that the server does not know', { id: 'greeting-1', type: 'text' }, ['朗读', '重新生成']],
  ['a reply that contains only code', { content: '```\nrun()\n```' }, ['点赞', '点踩', '重新生成']],
  ['a notice', { type: 'text', noticeType: 'habit' }, ['重新生成']],
])('the actions of %s', (_, fields, actions) => {
  expect(show(fields, () => {})).toEqual(actions)
})

test('a reply is rated, and a rating that fails is not shown', async () => {
  const sent: unknown[] = []
  const fetch = vi.fn(async (_: string, init: RequestInit) => {
    const body = JSON.parse(init.body as string) as object
    sent.push(body)
    return Response.json(body)
  })
  vi.stubGlobal('fetch', fetch)
  const thank = vi.spyOn(toast, 'success')
  const complain = vi.spyOn(toast, 'error')
  show({ feedback: { rating: 'like' } })
  fireEvent.click(screen.getByTitle('取消点赞'))
  await screen.findByTitle('点赞')
  expect(thank).toHaveBeenLastCalledWith('已取消反馈')

  await waitFor(() => expect(screen.getByTitle<HTMLButtonElement>('点踩').disabled).toBe(false))
  fireEvent.click(screen.getByTitle('点踩'))
  fireEvent.click(await screen.findByText('没有帮助'))
  fireEvent.click(screen.getByText('其他'))
  fireEvent.click(screen.getByText('其他'))
  fireEvent.change(screen.getByPlaceholderText('补充说明（选填）'), { target: { value: ' ' } })
  fetch.mockResolvedValueOnce(Response.json({}, { status: 400 }))
  fireEvent.click(screen.getByText('提交'))
  await waitFor(() => expect(complain).toHaveBeenCalledWith('反馈提交失败，请稍后重试'))
  fireEvent.click(screen.getByText('提交'))
  await waitFor(() => expect(screen.queryByText('提交')).toBeNull())
  expect(sent).toEqual([{ rating: 'none' }, { rating: 'dislike', reasons: ['unhelpful'] }])
  fireEvent.click(screen.getByTitle('已反馈，可修改'))
  expect(screen.getByText('没有帮助').getAttribute('aria-pressed')).toBe('true')
})

test('the feedback being written about a reply stays when a later reply arrives', () => {
  const bar = (isLast: boolean) => (
    <MessageActionBar item={{ message: reply({ id: 'short' }), showInlineFeedback: isLast }} />
  )
  const { rerender } = render(bar(true))
  fireEvent.click(screen.getByTitle('点踩'))
  fireEvent.change(screen.getByLabelText('补充说明'), { target: { value: '太短了' } })
  rerender(bar(false))
  expect(screen.getByLabelText('补充说明')).toHaveProperty('value', '太短了')
})

test('cards within a reply are read aloud as text', () => {
  putChatCard({ type: 'todo', id: '1', todos: [{ title: '浇花' }, { title: '散步' }] })
  putChatCard({ type: 'goal', id: '2', title: '跑步', progress: 42.6, keyResults: [{ text: '十公里。' }], daysLeft: 0 })
  const content = '记好了。[[card:todo:1]][[card:goal:2]][[card:goal:gone]][[ui:x]]晚安'
  expect(readAloudText(reply({ content }))).toBe(
    '记好了。\n待办：浇花、散步\n目标跑步。当前进度 43%。关键成果：十公里\n晚安',
  )
  const call = { type: 'call' as const, durationSec: 65, summary: '聊了海' }
  expect(readAloudText(reply({ type: 'card', content: '', card: call }))).toBe('通话记录，时长 1 分 5 秒。聊了海')
})
