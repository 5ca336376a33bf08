/*
 * Tests the queue from `turnQueueOf` against a fake `deliver`, which records the id of a turn in
 * `sent` or throws `refusal`. `begin` resets this shared state and opens a queue while round "a"
 * is running, so each test has to call it first. The tests then report round statuses and call
 * `settle` before they look at the results.
 */
import { saveAuthSession } from '@/auth/sessionRecord'
import { appLogger } from '@/core/log/appLogger'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import type { QueuedTurn } from '../sending/sendToTask'
import { textTurn } from '../sending/textTurn'
import { turnQueueOf } from './turnQueueOf'

const sent: string[] = []
let refusal: string | undefined
/**
 * The id equals the text, so `sent` and `waiting()` can be compared with the texts. These turns
 * exist only in the memory of their window.
 */
const turn = (text: string, type: 'text' | 'voice' = 'text'): QueuedTurn => ({
  id: text,
  displayMessages: [{ id: text, role: 'user', type, content: text, timestamp: '' }],
  prepare: async () => ({ content: text, attachments: [], skipUserMessage: false }),
  isDue: false,
  release: () => undefined,
})
/**
 * Unlike those from `turn`, these turns are stored, so other windows see them.
 */
const words = (id: string) => textTurn({ id, content: id, attachments: [] })
const deliver = async ({ id }: QueuedTurn) => {
  if (refusal) throw new Error(refusal)
  sent.push(id)
}
/**
 * `completedAt` is the same for every finished status, so reporting "a" as done twice gives the
 * same end, "a then".
 */
const round = (id: string, status: string) => ({ id, status, completedAt: status === 'running' ? null : 'then' })
/**
 * The timer fires only after the promise callbacks that are already queued, so a send with the
 * fake `deliver` has finished by then.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve))
const signIn = (id: string) => {
  localStorage.setItem('userId', id)
  saveAuthSession('token', { id, username: id } as Parameters<typeof saveAuthSession>[1])
}

/** The queue as it is in another window, or in this one after a reload. */
function openAnew() {
  // Makes `turnQueueOf` build a queue from the stored list instead of returning the one in use.
  clearAtSessionEnd('drafts')
  return turnQueueOf('task:1')
}

function begin(...texts: string[]) {
  sent.length = 0
  refusal = undefined
  appLogger.enableConsoleLog = false
  // Must come before `signIn`, which writes the user to the same storage.
  localStorage.clear()
  signIn('ann')
  const turns = openAnew()
  const leave = turns.enter(deliver)
  turns.follow(round('a', 'running'))
  texts.forEach((text) => turns.add(turn(text)))
  const waiting = () => turns.store.getState().items.map(({ id }) => id)
  const follow = async (id: string, status: string) => {
    turns.follow(round(id, status))
    await settle()
  }
  return { turns, leave, waiting, follow }
}

test('one message is sent per round, even if a round ends between two polls', async () => {
  const { follow, waiting } = begin('一', '二', '三')
  await follow('a', 'done')
  // An outdated response says again that round "a" is running, so its end is reported a second time.
  await follow('a', 'running')
  await follow('a', 'done')
  expect(sent).toEqual(['一'])
  // A failed round lets the queue go on, whereas the canceled one and the one waiting for input
  // below leave "三" in place.
  await follow('b', 'failed')
  expect(sent).toEqual(['一', '二'])
  await follow('c', 'canceled')
  await follow('c', 'waiting_input')
  expect(waiting()).toEqual(['三'])
})

test('a message written while the round was ending is sent, too', async () => {
  const { turns, follow } = begin()
  // With nothing queued, this end isn't marked as served, so the turn added next can still use it.
  await follow('a', 'done')
  turns.add(turn('迟到'))
  await settle()
  expect(sent).toEqual(['迟到'])
})

test('a refused message returns to the front of the queue, and nothing is sent until the user retries', async () => {
  const { turns, follow, waiting } = begin('一', '二', '三')
  refusal = '请先完成任务中的登录请求'
  turns.sendNow('三')
  await settle()
  expect(waiting()).toEqual(['三', '一', '二'])
  refusal = undefined
  await follow('a', 'done')
  expect(sent).toEqual([])
  expect(turns.store.getState().error).toBe('请先完成任务中的登录请求')
  // The retry uses up the end of round "a", so "一" doesn't follow "三" in the same round.
  turns.retry()
  await settle()
  expect([sent, waiting()]).toEqual([['三'], ['一', '二']])
})

test('recordings made while no round is running are sent at once and in order, and wait while offline', async () => {
  const { turns, waiting } = begin('一')
  refusal = '网络不可用'
  // Due turns go behind other due ones but ahead of "一", which waits for the end of a round.
  for (const id of ['甲', '乙']) turns.add({ ...turn(id, 'voice'), isDue: true })
  await settle()
  expect([sent, waiting()]).toEqual([[], ['甲', '乙', '一']])
  refusal = undefined
  turns.retry()
  await settle()
  expect([sent, waiting()]).toEqual([['甲', '乙'], ['一']])
})

test('queued messages are kept when their page is left, and the next page sends them', async () => {
  const { turns, leave, follow, waiting } = begin('一')
  turns.add(turn('录音', 'voice'))
  leave()
  // Without a page to deliver, the end of "a" stays unserved, so it still counts when the next
  // page reports it.
  await follow('a', 'done')
  expect(waiting()).toEqual(['一', '录音'])
  const again = turnQueueOf('task:1')
  again.enter(deliver)
  again.follow(round('a', 'done'))
  await settle()
  again.follow(round('b', 'done'))
  await settle()
  expect(sent).toEqual(['一', '录音'])
})

test('queued text is shared by all windows and survives them; a round that ended before the page opened sends nothing', async () => {
  let last: Promise<unknown> = Promise.resolve()
  // Stands in for the browser's locks: each task starts after the previous one has finished.
  const request = (_name: string, task: () => Promise<unknown>) => (last = last.then(task))
  Object.defineProperty(navigator, 'locks', { value: { request }, configurable: true })
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'locks'))
  const { turns, leave, waiting, follow } = begin()
  for (const id of ['一', '二', '三']) turns.add(words(id))
  turns.add(turn('录音', 'voice'))
  const other = openAnew()
  other.enter(deliver)
  other.follow(round('a', 'running'))
  other.follow(round('a', 'done'))
  // Both windows now try to send "一". The second one finds it gone from storage and delivers
  // nothing.
  await follow('a', 'done')
  expect([sent, waiting()]).toEqual([['一'], ['二', '三', '录音']])
  turns.remove('二')
  // A null key means that the whole storage was cleared, and the queue reads its list again then,
  // too.
  window.dispatchEvent(new StorageEvent('storage', { key: null }))
  expect(other.store.getState().items).toMatchObject([{ id: '三', displayMessages: [{ content: '三' }] }])
  leave()

  const reopened = openAnew()
  reopened.enter(deliver)
  // The first round reported to a queue with old turns counts as served if it has ended, so only
  // the end of "c" sends "三".
  reopened.follow(round('b', 'done'))
  await settle()
  expect(sent).toEqual(['一'])
  reopened.follow(round('c', 'done'))
  await settle()
  expect(sent).toEqual(['一', '三'])
})

test('closing the window asks for confirmation if a recording would be lost, but not for text or for the next user', () => {
  const { turns } = begin()
  const asks = () => {
    // Unless the event is cancelable, `preventDefault` has no effect and `defaultPrevented` stays
    // false.
    const event = new Event('beforeunload', { cancelable: true })
    window.dispatchEvent(event)
    return event.defaultPrevented
  }
  turns.add(words('一'))
  expect(asks()).toBe(false)
  turns.add(turn('录音', 'voice'))
  expect(asks()).toBe(true)
  signIn('bob')
  expect([asks(), turnQueueOf('task:1').store.getState().items]).toEqual([false, []])
})
