import type { ChatMessage, ReplyMessage } from '../types'
import { findWholeReply } from './wholeReply'

const answer = (id: string, content: string, more?: Partial<ChatMessage>): ChatMessage => ({
  id,
  role: 'assistant',
  type: 'text',
  content,
  ...more,
})
const question: ChatMessage = { id: 'u', role: 'user', type: 'text', content: '讲个故事' }
const thinking = (content: string, isStreaming = false) => ({
  thinking: { content, isStreaming, isComplete: !isStreaming },
})

test.each<[string, Partial<ReplyMessage>, ChatMessage[], number | undefined]>([
  ['has more text', { content: '从前' }, [answer('a', '从前有座山')], 5_000],
  ['comes after a card', { content: '从前' }, [answer('c', '', { type: 'card' }), answer('a', '从前有座山')], 5_000],
  [
    'continues a stream that has ended inside a token',
    { content: '你选：\n\n[[ui:4' },
    [answer('a', '你选：\n\n[[ui:42]]好')],
    5_000,
  ],
  ['has the same text, so only the end event was lost', { content: '从前' }, [answer('a', '从前')], 20_000],
  [
    'has the same text, but a tool is still running',
    { content: '从前', ...thinking('', true) },
    [answer('a', '从前')],
    undefined,
  ],
  ['has a different text', { content: '从前' }, [answer('a', '做完了')], undefined],
  ['is a notice', { content: '' }, [answer('a', '该喝水了', { noticeType: 'habit' })], undefined],
  ['answers the next question', { content: '' }, [question, answer('a', '从前')], undefined],
  ['may be the result of a background task', { content: '' }, [answer('a', '做完了')], 20_000],
  [
    'is the result of a background task while a tool is running',
    { content: '', ...thinking('查日记', true) },
    [answer('a', '做完了')],
    undefined,
  ],
  [
    'has the same thinking text',
    { content: '', ...thinking('查日记\n⏳ 对照目标，请稍候…', true) },
    [answer('a', '从前', thinking('查日记\n⏳ 翻日记，请稍候…\n⏳ 对照目标，请稍候…\n好了'))],
    5_000,
  ],
])('time limit for a silent stream if the message from the history %s', (_, said, later, maxSilenceMs) => {
  const reply: ReplyMessage = {
    id: 'bot-temp-1',
    streamId: 'bot-temp-1',
    role: 'assistant',
    type: 'bot',
    content: '',
    isStreaming: true,
    ...said,
  }
  // The reply was regenerated, so the earlier answer is above it.
  const messages = [question, answer('old', '从前有条河'), reply, ...later]
  expect(findWholeReply(reply, messages)?.maxSilenceMs).toBe(maxSilenceMs)
})

test('the answer to a question from another device is not taken for this reply', () => {
  const reply: ReplyMessage = { id: 'bot-temp-1', streamId: 'bot-temp-1', role: 'assistant', type: 'bot', content: '' }
  const messages = [question, { ...question, id: 'own', rowId: 'user-temp-1' }, reply, answer('phones', '好')]
  expect(findWholeReply(reply, messages)).toBeUndefined()
  expect(findWholeReply(reply, [...messages, answer('own', '行')])?.answer.id).toBe('own')
})
