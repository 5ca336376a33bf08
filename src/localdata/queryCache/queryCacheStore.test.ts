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

/** Fills the memory cache, so that earlier entries can be read from the database only. */
async function crowdMemory() {
  for (let page = 100; page < 164; page++) await writeQueryCache(list(page), page, { persistent: false })
}

test('the same query has the same key, whatever the order of its parameters', () => {
  expect(stableQueryKey(['drive', 'list', { scope: 'images', params: 'a=1' }])).toBe(
    'drive:list:{params:a=1,scope:images}',
  )
  expect(stableQueryKey(['a', 'b', { b: 1, a: ['x', null], c: undefined }])).toBe('a:b:{a:[x,],b:1}')
})

test('what memory no longer holds comes from the table, and then from memory again', async () => {
  await writeQueryCache(list(1), ['first'])
  expect(await readQueryCache(list(1))).toMatchObject({ payload: ['first'], source: 'memory' })
  await crowdMemory()
  expect(await readQueryCache(list(1))).toMatchObject({ payload: ['first'], source: 'idb' })
  expect(await readQueryCache(list(1))).toMatchObject({ source: 'memory' })
})

test('a payload of more than 2 MiB lives in memory only', async () => {
  const text = (length: number) => 'x'.repeat(length - 2) // JSON adds two quotes
  await writeQueryCache(list(1), text(2 * MIB))
  await writeQueryCache(list(2), text(2 * MIB + 1))
  expect(await readQueryCache(list(2))).not.toBeNull()
  await crowdMemory()
  expect(await readQueryCache(list(1))).not.toBeNull()
  expect(await readQueryCache(list(2))).toBeNull()
})

test('a large result is kept once the page rests, unless it was removed meanwhile', async () => {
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

test('a result of another shape is none, and goes', async () => {
  await writeQueryCache(list(1), 'old', { schema: 1 })
  expect(await readQueryCache(list(1), { schema: 2 })).toBeNull()
  expect(await db.queryCache.count()).toBe(0)
})

test('nobody reads the rows of another user, from memory or from the table', async () => {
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

test('a namespace goes as a whole, and no other whose name begins alike', async () => {
  await writeQueryCache(['drive', 'list'], 1)
  await writeQueryCache(['drive', 'item', 7], 2)
  await writeQueryCache(['drive2', 'list'], 3)
  await invalidateQueryCacheNamespace('drive')
  expect((await listQueryCache()).map(({ payload }) => payload)).toEqual([3])
  expect(await readQueryCache(['drive', 'item', 7])).toBeNull()
})

test('a row read while its namespace goes does not come back into memory', async () => {
  await writeQueryCache(list(1), 'old')
  await crowdMemory()
  const reading = readQueryCache(list(1))
  await invalidateQueryCacheNamespace('diaries')
  await reading
  expect(await readQueryCache(list(1))).toBeNull()
})
