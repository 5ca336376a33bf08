import { networkService } from '../link/networkService'
import { ApiError } from './ApiError'
import { resolveEntityRef, withLocalFallback, writeWithLocalFallback } from './localFallback'

const outcomeOf = (call: Promise<unknown>) => call.catch((failure: unknown) => (failure as Error).message)

test.each([
  // online, the server's response, the local copy, the result, the number of requests
  [true, 'fresh', 'copy', 'fresh', 1],
  [true, new ApiError('坏了', 500), 'copy', 'copy', 1],
  [true, new ApiError('坏了', 500), null, '坏了', 1],
  [true, new ApiError('标题太长', 400), 'copy', '标题太长', 1],
  [true, new ApiError('请登录', 401), 'copy', '请登录', 1],
  [false, 'fresh', 'copy', 'copy', 0],
  [false, 'fresh', undefined, '网络不可用，且无本地缓存', 0],
])('online %s, server %s, copy %s: %s', async (link, answer, copy, outcome, asked) => {
  vi.spyOn(networkService, 'getStatus').mockReturnValue(link)
  const remote = vi.fn(async () => {
    if (answer instanceof Error) throw answer
    return answer
  })
  expect(await outcomeOf(withLocalFallback(remote, async () => copy))).toBe(outcome)
  expect(remote).toHaveBeenCalledTimes(asked)
})

test('a write without a response is stored on the device, one that the server refused is not', async () => {
  vi.spyOn(networkService, 'getStatus').mockReturnValue(true)
  const roads = { localWrite: async () => 'here', onServerSuccess: vi.fn() }
  const refuse = (status: number) => async () => Promise.reject(new ApiError('不行', status))
  expect(await writeWithLocalFallback(refuse(408), roads)).toBe('here')
  expect(await outcomeOf(writeWithLocalFallback(refuse(409), roads))).toBe('不行')
  expect(roads.onServerSuccess).not.toHaveBeenCalled()
  expect(await writeWithLocalFallback(async () => 'there', roads)).toBe('there')
  expect(roads.onServerSuccess).toHaveBeenCalledExactlyOnceWith('there')
})

test('a record is identified by its server id if it has one', async () => {
  const rows = new Map([
    ['local_1', { serverId: 's1' }],
    ['local_2', { serverId: null }],
  ])
  const repository = { getById: async (id: string) => rows.get(id) }
  const refs = ['local_1', 'local_2', 'local_3', 's9'].map((id) => resolveEntityRef(repository, id))
  expect(await Promise.all(refs)).toEqual([
    { source: 'server', id: 's1' },
    { source: 'local', entity: { serverId: null } },
    { source: 'server', id: 'local_3' },
    { source: 'server', id: 's9' },
  ])
})
