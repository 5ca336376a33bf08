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
  ['says more', { content: '从前' }, [answer('a', '从前有座山')], 5_000],
  ['comes behind a card', { content: '从前' }, [answer('c', '', { type: 'card' }), answer('a', '从前有座山')], 5_000],
  [
    'goes on where the mark of a block broke off',
    { content: '你选：\n\n[[ui:4' },
    [answer('a', '你选：\n\n[[ui:42]]好')],
    5_000,
  ],
  ['says the same: only the end was lost', { content: '从前' }, [answer('a', '从前')], 20_000],
  [
    'is one part, and a tool prepares the next',
    { content: '从前', ...thinking('', true) },
    [answer('a', '从前')],
    undefined,
  ],
  ['has other words', { content: '从前' }, [answer('a', '做完了')], undefined],
  ['is a notice', { content: '' }, [answer('a', '该喝水了', { noticeType: 'habit' })], undefined],
  ['answers the next question', { content: '' }, [question, answer('a', '从前')], undefined],
  ['may be the end of a task', { content: '' }, [answer('a', '做完了')], 20_000],
  [
    'is the end of a task while a tool runs',
    { content: '', ...thinking('查日记', true) },
    [answer('a', '做完了')],
    undefined,
  ],
  [
    'has the same thoughts',
    { content: '', ...thinking('查日记\n⏳ 对照目标，请稍候…', true) },
    [answer('a', '从前', thinking('查日记\n⏳ 翻日记，请稍候…\n⏳ 对照目标，请稍候…\n好了'))],
    5_000,
  ],
])('what the history brings %s', (_, said, later, patience) => {
  const reply: ReplyMessage = {
    id: 'bot-temp-1',
    streamId: 'bot-temp-1',
    role: 'assistant',
    type: 'bot',
    content: '',
    isStreaming: true,
    ...said,
  }
  // Asked for anew, it has the older answer before it.
  const messages = [question, answer('old', '从前有条河'), reply, ...later]
  expect(findWholeReply(reply, messages)?.patience).toBe(patience)
})

test('an answer to what another device asked just before is not this one’s', () => {
  const reply: ReplyMessage = { id: 'bot-temp-1', streamId: 'bot-temp-1', role: 'assistant', type: 'bot', content: '' }
  const messages = [question, { ...question, id: 'own', rowId: 'user-temp-1' }, reply, answer('phones', '好')]
  expect(findWholeReply(reply, messages)).toBeUndefined()
  expect(findWholeReply(reply, [...messages, answer('own', '行')])?.answer.id).toBe('own')
})
