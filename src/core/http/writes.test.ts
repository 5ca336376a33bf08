import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { appLogger } from '../log/appLogger'
import { ApiError } from './ApiError'
import { deleteOnce } from './deleteOnce'
import { writeOnce } from './writeOnce'
import { creates, sets } from './writes'

const UNKNOWN = '没有等到服务器的答复，可能已经完成，请稍后查看'

const lost = () => Promise.reject(new TypeError('Failed to fetch'))
const answer = (body: unknown, status = 200) => Promise.resolve(new Response(JSON.stringify(body), { status }))
const refusal = (message: string, status: number) => answer({ message }, status)

type Reply = () => Promise<Response>
const fetching = vi.fn<typeof fetch>()
const replyWith = (...replies: Reply[]) => replies.forEach((reply) => fetching.mockImplementationOnce(reply))
const bodies = () => fetching.mock.calls.map(([, init]) => JSON.parse(init!.body as string) as unknown)

beforeEach(() => {
  appLogger.enableConsoleLog = false
  fetching.mockReset()
  vi.stubGlobal('fetch', fetching)
})

afterEach(() => {
  vi.useRealTimers()
  networkStatusMonitor.reset()
})

test.each<[string, Reply, unknown]>([
  ['succeeds if the second request does', () => answer({ on: true }), { on: true }],
  [
    'fails with the message of the second response if that is a refusal',
    () => refusal('名称已存在', 409),
    '名称已存在',
  ],
  [
    'fails with the message of the second response if that is a server error',
    () => refusal('磁盘已满', 507),
    '磁盘已满',
  ],
  [
    'fails if the second response has an error code',
    () => answer({ message: 'Disk full', code: 'DISK_FULL' }, 500),
    'Disk full',
  ],
  ['has an unknown result if a gateway responds', () => refusal('HTTP error! status: 502', 502), UNKNOWN],
  ['has an unknown result without a second response', lost, UNKNOWN],
])('a write whose response was lost %s', async (_, second, outcome) => {
  replyWith(lost, second)
  const told = await sets.patch('/things/1', { on: true }).catch((failure: Error) => failure.message)
  expect(told).toEqual(outcome)
  expect(fetching).toHaveBeenCalledTimes(2)
})

test('a write that was refused is not sent again', async () => {
  replyWith(() => refusal('不行', 400))
  await expect(sets.patch('/things/1', {})).rejects.toThrow('不行')
  expect(fetching).toHaveBeenCalledTimes(1)
})

test('the second request and `look` have a short timeout', async () => {
  vi.useFakeTimers()
  const silence = () => new Promise<never>(() => {})
  replyWith(lost, silence, lost)
  const writes = [sets.patch('/things/1', {}), writeOnce(() => lost(), silence)]
  const told = Promise.all(writes.map((write) => write.catch((failure: Error) => failure.message)))
  await vi.advanceTimersByTimeAsync(15_000)
  expect(await told).toEqual([UNKNOWN, UNKNOWN])
})

test('a write of one user is not sent again after another has signed in', async () => {
  let userId = 'first'
  vi.stubGlobal('localStorage', { getItem: (key: string) => (key === 'userId' ? userId : null), setItem: () => {} })
  replyWith(() => {
    userId = 'next'
    return lost()
  })
  await expect(sets.patch('/users/me/settings', {})).rejects.toThrow('Failed to fetch')
  expect(fetching).toHaveBeenCalledTimes(1)
})

test('a write that was sent while offline has failed for certain', async () => {
  networkStatusMonitor.holdOffline(true)
  replyWith(lost)
  await expect(sets.PATCH('/things/{id}', { params: { path: { id: 1 } } })).rejects.toThrow('Failed to fetch')
  expect(fetching).toHaveBeenCalledTimes(1)
  networkStatusMonitor.holdOffline(false)
})

test('a write that is aborted because the user leaves the page is not sent again', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('window', new EventTarget())
  replyWith(() => {
    window.dispatchEvent(new Event('pagehide'))
    return lost()
  })
  void sets.patch('/things/1', { on: true }).catch(() => undefined)
  await vi.advanceTimersByTimeAsync(2000)
  expect(fetching).toHaveBeenCalledTimes(1)
  vi.unstubAllGlobals()
})

test('on, then off: the lost "on" is not sent again', async () => {
  let lose!: () => void
  replyWith(
    () => new Promise((_, reject) => (lose = () => reject(new TypeError('Failed to fetch')))),
    () => answer({}),
  )
  const on = sets.patch('/things/1', { on: true }).catch((failure: Error) => failure.message)
  const off = sets.patch('/things/1', { on: false })
  lose()
  expect(await on).toBe(UNKNOWN)
  await off
  expect(bodies()).toEqual([{ on: true }, { on: false }])
})

test('a retry is prevented by a newer write to the same record, but not by one to another record', async () => {
  const move = (id: string) =>
    sets
      .about([id])
      .patch('/things/move', { id })
      .catch((failure: Error) => failure.message)
  replyWith(
    lost,
    lost,
    () => answer({}),
    () => answer({}),
  )
  expect(await Promise.all([move('a'), move('b')])).toEqual([{}, {}])
  replyWith(lost, () => answer({}))
  expect(await Promise.all([move('a'), move('a')])).toEqual([UNKNOWN, {}])
})

test.each([
  ['a change', () => sets.patch('/bills/1', { amount: 5 })],
  ['a deletion', () => deleteOnce('/bills/1')],
])(
  '%s whose response is lost while the phone sleeps is not repeated, since others may have written',
  async (_, write) => {
    vi.useFakeTimers()
    replyWith(() => {
      vi.setSystemTime(Date.now() + 60_000)
      return lost()
    })
    await expect(write()).rejects.toThrow(UNKNOWN)
    expect(fetching).toHaveBeenCalledTimes(1)
  },
)

test('a write that has timed out is not reported as failed', async () => {
  const late = () => Promise.reject(new ApiError('请求超时', 408))
  await expect(writeOnce(late, () => Promise.resolve(undefined))).rejects.toThrow(UNKNOWN)
})

test('a new record that is sent again keeps its client id', async () => {
  replyWith(lost, () => answer({ id: '1' }))
  await creates.post('/things', { title: '早起' })
  const [first, second] = bodies()
  expect(first).toEqual({ title: '早起', clientId: expect.any(String) as string })
  expect(second).toEqual(first)
})
