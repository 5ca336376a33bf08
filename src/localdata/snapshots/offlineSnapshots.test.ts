import { appLogger } from '@/core/log/appLogger'
import {
  clearOfflineSnapshots,
  offlineSnapshotParamsKey,
  readOfflineSnapshot,
  writeOfflineSnapshot,
} from './offlineSnapshots'

test('every user has separate snapshots, and the end of a session deletes them all', () => {
  const store = new Map([['userId', 'ann']])
  let isFull = false
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => store.get(key) ?? null,
    removeItem: (key: string) => store.delete(key),
    setItem: (key: string, value: string) => {
      if (isFull && key.endsWith('__index')) throw new Error('QuotaExceededError')
      store.set(key, value)
    },
  })
  appLogger.enableConsoleLog = false

  writeOfflineSnapshot('finance', 'a=1', [1])
  writeOfflineSnapshot('finance', 'a=1', [2])
  store.set('userId', 'bob')
  expect(readOfflineSnapshot('finance', 'a=1')).toBeNull()
  writeOfflineSnapshot('finance', 'a=1', [3])
  store.set('userId', 'ann')
  expect(readOfflineSnapshot('finance', 'a=1')).toEqual([2])

  isFull = true
  writeOfflineSnapshot('finance', 'a=2', [4])
  store.set('offline-snap:ann:finance:a=1', '{broken')
  expect(readOfflineSnapshot('finance', 'a=1')).toBeNull()
  clearOfflineSnapshots()
  expect([...store.keys()]).toEqual(['userId'])
})

test('when the snapshots exceed their limit, the oldest ones are deleted', () => {
  const store = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => store.get(key) ?? null,
    removeItem: (key: string) => store.delete(key),
    setItem: (key: string, value: string) => store.set(key, value),
  })
  const page = 'x'.repeat(300_000)
  for (const key of ['a', 'b', 'c', 'a', 'd']) writeOfflineSnapshot('finance', key, page)
  expect(['a', 'b', 'c', 'd'].filter((key) => readOfflineSnapshot('finance', key))).toEqual(['a', 'c', 'd'])
  clearOfflineSnapshots()
  expect(store.size).toBe(0)
})

test.each([
  [{ b: 2, a: 1, c: '' }, 'a=1&b=2'],
  ['week', 'week'],
  [{}, ''],
  [null, ''],
])('the parameters %j give the key %j', (parameters, key) => {
  expect(offlineSnapshotParamsKey(parameters)).toBe(key)
})
