import { saveAuthSession } from '@/auth/sessionRecord'
import { textTurn } from '@/cloudtasks/sending/textTurn'
import { turnQueueOf } from '@/cloudtasks/thread/turnQueueOf'
import { appLogger } from '@/core/log/appLogger'
import { trackGroupSending } from '@/groups/composer/pendingGroupSendings'
import { countUnsent, describeUnsent, sendUnsent } from '@/settings/security/unsentEntries'
import { registerUnsentCounter, unsentCounters } from '@/sync/featureCleaners'
import { bindFeatures } from '../bindings'

beforeAll(async () => {
  bindFeatures()
  // Calls each counter once, so that its code is loaded. Otherwise loading could exceed the counters' time limit, and a
  // test would fail.
  await Promise.all(unsentCounters.map(async ([, count]) => count('ann')))
})
beforeEach(() => {
  appLogger.enableConsoleLog = false
  localStorage.clear()
  localStorage.setItem('userId', 'ann')
  saveAuthSession('token', { id: 'ann', username: 'ann' } as Parameters<typeof saveAuthSession>[1])
})

test('messages that wait for the end of a round are counted, even if another counter fails', async () => {
  expect(await sendUnsent()).toEqual({ count: 0, isComplete: true })
  const message = { id: 'm', content: '标题改短一点', attachments: [] }
  localStorage.setItem('velmorine:project-conversation-pending:spring', JSON.stringify([message, message]))
  const turn = { id: 't', displayMessages: [], isDue: false, prepare: vi.fn(), release: vi.fn() }
  turnQueueOf('task:1').add(turn)
  turnQueueOf('task:1').add(textTurn({ ...message, id: 'w' }))
  expect(await sendUnsent()).toEqual({ count: 4, isComplete: true })

  registerUnsentCounter('坏了', () => Promise.reject(new Error('不行')))
  const unsent = await sendUnsent()
  expect(unsent).toEqual({ count: 4, isComplete: false })
  expect(describeUnsent(unsent)).toMatch(/^至少还有/)
  unsentCounters.pop()
  turnQueueOf('task:1').clear()
})

test('files that are being sent to a group are counted until sending ends', async () => {
  let fail: (failure: Error) => void = () => undefined
  const sending = trackGroupSending(3, (onArrived) => {
    onArrived()
    return new Promise((_, reject) => (fail = reject))
  })
  expect((await countUnsent()).count).toBe(2)
  fail(new Error('断了'))
  await expect(sending).rejects.toThrow('断了')
  expect((await countUnsent()).count).toBe(0)
})

test('a database that never answers does not block a sign-out, and does not count as empty', async () => {
  registerUnsentCounter('锁住了', () => new Promise(() => undefined))
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const asked = sendUnsent()
  await vi.advanceTimersByTimeAsync(3_000)
  vi.useRealTimers()
  expect(describeUnsent(await asked)).toMatch(/^暂时无法确认/)
  unsentCounters.pop()
})
