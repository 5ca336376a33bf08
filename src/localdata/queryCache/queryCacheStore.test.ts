import { appLogger } from '@/core/log/appLogger'
import { db } from '../db'
import {
  clearUserQueryCache,
  invalidateQueryCacheNamespace,
  listQueryCache,
  queryCacheStats,
  readQueryCache,
  writeQueryCache,
} from './queryCacheStore'
import { stableQueryKey, type QueryKey } from './stableQueryKey'

const MIB = 1024 * 1024
const list = (page: number): QueryKey => ['diaries', 'list', { page }]

let userId = 'ann'
beforeEach(async () => {
  appLogger.enableConsoleLog = false
  userId = 'ann'
  vi.stubGlobal('localStorage', { getItem: () => userId })
  await clearUserQueryCache('ann')
  await db.queryCache.clear()
})

/** Fills the memory cache, so that earlier entries have to be read from the database. */
async function crowdMemory() {
  for (let page = 100; page < 164; page++) await writeQueryCache(list(page), page, { persistent: false })
}

test('the same query has the same key, whatever the order of its parameters', () => {
  expect(stableQueryKey(['drive', 'list', { scope: 'images', params: 'a=1' }])).toBe(
    'drive:list:{params:a=1,scope:images}',
  )
  expect(stableQueryKey(['a', 'b', { b: 1, a: ['x', null], c: undefined }])).toBe('a:b:{a:[x,],b:1}')
})

test('a result that memory has evicted is read from the database, and then from memory again', async () => {
  await writeQueryCache(list(1), ['first'])
  expect(await readQueryCache(list(1))).toMatchObject({ payload: ['first'], source: 'memory' })
  await crowdMemory()
  expect(await readQueryCache(list(1))).toMatchObject({ payload: ['first'], source: 'idb' })
  expect(await readQueryCache(list(1))).toMatchObject({ source: 'memory' })
})

test('a payload of more than 2 MiB is cached in memory only', async () => {
  const text = (length: number) => 'x'.repeat(length - 2) // JSON adds two quotes
  await writeQueryCache(list(1), text(2 * MIB))
  await writeQueryCache(list(2), text(2 * MIB + 1))
  expect(await readQueryCache(list(2))).not.toBeNull()
  await crowdMemory()
  expect(await readQueryCache(list(1))).not.toBeNull()
  expect(await readQueryCache(list(2))).toBeNull()
})

test('a large result is stored when the browser is idle, unless it was removed in the meantime', async () => {
  const text = 'x'.repeat(3 * MIB)
  await writeQueryCache(list(1), text, { isLarge: true })
  const storing = writeQueryCache(list(2), text, { isLarge: true })
  await invalidateQueryCacheNamespace('diaries')
  await writeQueryCache(list(3), text, { isLarge: true })
  await storing
  await crowdMemory()
  expect(await readQueryCache(list(3))).toMatchObject({ payload: text, source: 'idb' })
  expect(await readQueryCache(list(2))).toBeNull()
})

test('a result with another schema version is ignored and deleted', async () => {
  await writeQueryCache(list(1), 'old', { schema: 1 })
  expect(await readQueryCache(list(1), { schema: 2 })).toBeNull()
  expect(await db.queryCache.count()).toBe(0)
})

test('a user gets no results of another user, neither from memory nor from the database', async () => {
  await writeQueryCache(list(1), 'of ann')
  userId = 'bob'
  expect(await readQueryCache(list(1))).toBeNull()
  expect(await listQueryCache()).toEqual([])
  userId = 'ann'
  expect(await readQueryCache(list(1))).toMatchObject({ payload: 'of ann', source: 'idb' })
})

test('a write that takes the cache over 50 MiB trims it to 35 MiB, least recently used first', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const text = 'x'.repeat(2 * MIB - 2)
  for (let page = 1; page <= 25; page++) {
    vi.setSystemTime(page)
    await writeQueryCache(list(page), text)
  }
  expect((await queryCacheStats()).bytes).toBe(50 * MIB)
  vi.setSystemTime(26)
  await writeQueryCache(list(26), 'one more')
  vi.useRealTimers()
  expect((await queryCacheStats()).count).toBe(18)
  expect(await readQueryCache(list(8))).toBeNull()
  expect(await readQueryCache(list(9))).not.toBeNull()
})

test('invalidating a namespace deletes all its results, and none of a namespace whose name begins alike', async () => {
  await writeQueryCache(['drive', 'list'], 1)
  await writeQueryCache(['drive', 'item', 7], 2)
  await writeQueryCache(['drive2', 'list'], 3)
  await invalidateQueryCacheNamespace('drive')
  expect((await listQueryCache()).map(({ payload }) => payload)).toEqual([3])
  expect(await readQueryCache(['drive', 'item', 7])).toBeNull()
})

test('a row that is being read while its namespace is invalidated does not get into memory', async () => {
  await writeQueryCache(list(1), 'old')
  await crowdMemory()
  const reading = readQueryCache(list(1))
  await invalidateQueryCacheNamespace('diaries')
  await reading
  expect(await readQueryCache(list(1))).toBeNull()
})
