import { saveAuthSession } from '@/auth/sessionRecord'
import { readChatDraft, saveChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { appLogger } from '@/core/log/appLogger'
import type { JobStatus } from '@/services/remoteJobStatus'
import { TurnQueue } from './TurnQueue'

const sent: string[] = []
let refusal: string | undefined
const turn = (text: string) => ({
  id: text,
  displayMessages: [{ id: text, role: 'user' as const, type: 'text' as const, content: text, timestamp: '' }],
  send: async () => {
    if (refusal) throw new Error(refusal)
    sent.push(text)
  },
})
const round = (id: string, status: JobStatus) => ({ id, status, completedAt: status === 'running' ? null : 'then' })
const settle = () => new Promise((resolve) => setTimeout(resolve))

function begin(...texts: string[]) {
  sent.length = 0
  refusal = undefined
  appLogger.enableConsoleLog = false
  const queue = new TurnQueue('task:1')
  queue.follow(round('a', 'running'))
  texts.map(turn).forEach(queue.enqueue)
  const waiting = () => queue.store.getState().items.map(({ id }) => id)
  const follow = async (id: string, status: JobStatus) => {
    queue.follow(round(id, status))
    await settle()
  }
  return { queue, waiting, follow }
}

test('one message goes out a round, also when a round was shorter than a look at it', async () => {
  const { follow, waiting } = begin('一', '二', '三')
  await follow('a', 'done')
  // The list of rounds lags behind, and an old answer comes late.
  await follow('a', 'running')
  await follow('a', 'done')
  expect(sent).toEqual(['一'])
  await follow('b', 'failed')
  expect(sent).toEqual(['一', '二'])
  await follow('c', 'canceled')
  await follow('c', 'waiting_input')
  expect(waiting()).toEqual(['三'])
})

test('what was written while the round ended goes out too', async () => {
  const { queue, follow } = begin()
  await follow('a', 'done')
  queue.enqueue(turn('迟到'))
  await settle()
  expect(sent).toEqual(['迟到'])
})

test('a refused message is the first again, and nothing follows it until somebody tries again', async () => {
  const { queue, follow, waiting } = begin('一', '二', '三')
  refusal = '请先完成任务中的登录请求'
  queue.sendNow('三')
  await settle()
  expect(waiting()).toEqual(['三', '一', '二'])
  refusal = undefined
  await follow('a', 'done')
  expect(sent).toEqual([])
  expect(queue.store.getState().error).toBe('请先完成任务中的登录请求')
  queue.retry()
  await settle()
  expect([sent, waiting()]).toEqual([['三'], ['一', '二']])
})

test('whoever leaves finds the texts in the field, behind what stood there', async () => {
  saveAuthSession('token', { id: 'u', username: 'u' } as Parameters<typeof saveAuthSession>[1])
  const { queue } = begin('一', '二')
  saveChatDraft('task:1', '正在写')
  queue.leave()
  await settle()
  expect(readChatDraft('task:1')?.text).toBe('正在写\n\n一\n\n二')
})

test('what fails after the user has gone is nothing for the next one', async () => {
  const user = (id: string) => saveAuthSession('token', { id, username: id } as Parameters<typeof saveAuthSession>[1])
  user('ann')
  const { queue, follow } = begin('私事')
  refusal = '太迟了'
  const sending = follow('a', 'done')
  queue.leave()
  user('bob')
  await sending
  expect(readChatDraft('task:1')).toBeNull()
})
