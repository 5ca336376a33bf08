import { ApiError } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { db } from '../db'
import { useOutboxConflictStore } from './conflicts'
import { drainOutbox, OUTBOX_RETRY_DELAYS_MS } from './drainOutbox'
import { createOfflineWriteSender } from './offlineWriteEntities'
import { enqueueOfflineWrite, listDeadLetters, listPendingOutbox, recoverInterruptedOutboxItems } from './outbox'
import { startOutboxAutoDrain } from './startOutboxAutoDrain'

beforeEach(async () => {
  localStorage.setItem('userId', 'me')
  await db.outbox.clear()
  useOutboxConflictStore.getState().reset()
})

const write = (payload: object, more = {}) =>
  enqueueOfflineWrite({ entity: 'settings', action: 'update', payload, idempotencyKey: 'name', ...more })
const only = async () => (await db.outbox.toArray())[0]!
const makeDue = () => db.outbox.toCollection().modify({ nextAt: 0 })
const refuse = (status: number, message = '不行') => ({
  send: () => Promise.reject(new ApiError(message, status, 'Refused')),
})

test('writes with the same key are combined, separately for each user', async () => {
  await write({ name: '一', color: '红' })
  await write({ name: '二' }, { mergePayload: 'shallow' })
  await write({ name: '三' }, { userId: 'somebody' })
  expect((await listPendingOutbox()).map(({ payload }) => payload)).toEqual([{ name: '二', color: '红' }])
  expect(await db.outbox.count()).toBe(2)
})

test('a failing write is retried with growing delays, and becomes a dead letter at the sixth failure', async () => {
  const fail = { send: () => Promise.reject(new Error('不行')) }
  await write({})
  for (const delay of OUTBOX_RETRY_DELAYS_MS) {
    const before = Date.now()
    expect(await drainOutbox(fail)).toMatchObject({ processed: 1, retried: 1 })
    const { nextAt } = await only()
    expect(nextAt).toBeGreaterThanOrEqual(before + delay * 0.8)
    expect(nextAt).toBeLessThanOrEqual(Date.now() + delay * 1.2)
    expect(await drainOutbox(fail)).toMatchObject({ processed: 0 })
    await makeDue()
  }
  expect((await drainOutbox(fail)).dead).toHaveLength(1)
  expect(await listDeadLetters()).toMatchObject([{ retryCount: 6, lastError: '不行' }])
})

test.each([503, 429, 408])('a write stays pending for as long as the server answers %i', async (status) => {
  await write({})
  for (let round = 0; round < 50; round += 1) {
    await drainOutbox(refuse(status))
    await makeDue()
  }
  expect(await only()).toMatchObject({ status: 'pending' })
})

test('a write that has failed five times stays pending during an outage', async () => {
  await write({})
  await db.outbox.toCollection().modify({ retryCount: OUTBOX_RETRY_DELAYS_MS.length })
  expect(await drainOutbox(refuse(503))).toMatchObject({ retried: 1, dead: [] })
})

test('a write that failed during an outage is sent as soon as the server is back, without its retry delay', async () => {
  await write({})
  const send = vi.fn(() => Promise.reject<unknown>(new ApiError('服务暂不可用', 503, 'Refused')))
  const stop = startOutboxAutoDrain({ send })
  await vi.waitFor(async () => expect(await only()).toMatchObject({ status: 'pending', retryCount: 1 }))
  send.mockResolvedValue('ok')
  networkStatusMonitor.holdOffline(true)
  networkStatusMonitor.holdOffline(false)
  await vi.waitFor(async () => expect(await db.outbox.count()).toBe(0))
  stop()
})

test.each([
  [404, 'dead', '不行', 0],
  [409, 'dead', '与云端冲突：不行', 1],
  [401, 'pending', '不行', 0],
  [403, 'pending', '不行', 0],
])('after a response with status %i the write is %s', async (status, state, lastError, conflicts) => {
  await write({})
  await drainOutbox(refuse(status))
  expect(await only()).toMatchObject({ status: state, lastError })
  expect(useOutboxConflictStore.getState().conflictCount).toBe(conflicts)
})

test.each([
  ['update', 'pending'],
  ['create', 'dead'],
])('changing a write while its %s is being sent leaves it %s with the new payload', async (action, status) => {
  await write({ name: '旧' }, { action })
  await drainOutbox({ send: () => write({ name: '新' }) })
  expect(await only()).toMatchObject({ status, payload: { name: '新' } })
})

test('writes of one entity are sent in order, and those of at most three entities in parallel', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  for (const entity of ['a', 'b', 'c', 'd'])
    for (const at of [1, 2]) await write({ at }, { entity, idempotencyKey: `${entity}${at}` })
  const running = new Set<string>()
  let most = 0
  const sent: string[] = []
  await drainOutbox({
    async send({ entity, idempotencyKey }) {
      expect(running.has(entity)).toBe(false)
      running.add(entity)
      most = Math.max(most, running.size)
      await new Promise((resolve) => setTimeout(resolve, 20))
      running.delete(entity)
      sent.push(idempotencyKey)
    },
  })
  expect(most).toBe(3)
  vi.useRealTimers()
  for (const entity of ['a', 'b', 'c', 'd'])
    expect(sent.filter((key) => key.startsWith(entity))).toEqual([`${entity}1`, `${entity}2`])
  expect(await db.outbox.count()).toBe(0)
})

test('when another user signs in during a drain, the remaining writes are not sent', async () => {
  for (const at of [1, 2]) await write({ at }, { idempotencyKey: String(at) })
  const send = vi.fn(async () => localStorage.setItem('userId', 'somebody'))
  await drainOutbox({ send })
  expect(send).toHaveBeenCalledTimes(1)
  expect(await listPendingOutbox('me')).toHaveLength(1)
})

test('an interrupted write becomes a dead letter, and a write of an unknown entity is retried', async () => {
  await write({})
  await db.outbox.toCollection().modify({ status: 'sending' })
  expect(await recoverInterruptedOutboxItems()).toBe(1)
  expect(await only()).toMatchObject({ status: 'dead' })
  await write({ name: '再来' })
  await drainOutbox(createOfflineWriteSender())
  expect(await only()).toMatchObject({ status: 'pending', lastError: '未注册的离线写实体：settings' })
})
