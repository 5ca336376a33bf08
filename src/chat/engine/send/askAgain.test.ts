import type { ChatMessage } from '../types'
import { regenerateReply } from './askAgain'

test.each([
  ['never reached the server', { id: 'user-temp-1', error: true }, false],
  ['is stored', { id: 'u1' }, true],
])('asked again, a question that %s is there once', (_, own, skipUserMessage) => {
  const question: ChatMessage = { role: 'user', type: 'text', content: '散步了吗', ...own }
  const broken: ChatMessage = { id: 'bot-temp-1', role: 'assistant', type: 'bot', error: true }
  let messages = [question, broken]
  const sendMessage = vi.fn(async () => ({ needsRecovery: false }))
  const setMessages = (next: ChatMessage[] | ((now: ChatMessage[]) => ChatMessage[])) =>
    void (messages = typeof next === 'function' ? next(messages) : next)
  regenerateReply({ messages, setMessages, sendMessage, scrollToBottomOnSend: () => undefined }, 'bot-temp-1')
  expect(sendMessage).toHaveBeenCalledWith(question.id, '散步了吗', { skipUserMessage })
  // Only a message that is sending takes the server's id.
  expect(messages).toEqual([skipUserMessage ? question : { ...question, sending: true, error: false }])
})
