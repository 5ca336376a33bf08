/*
 * Checks which entries are restored from IndexedDB when localStorage has fallen back to an earlier
 * state. The tests copy localStorage, change entries, then put the copy back and start the
 * recovery.
 */
import { durableStore, recoverLostEntries } from './durableStore'

/**
 * `write` and `remove` don't wait for IndexedDB, so this gives their transactions time to finish.
 */
const wait = () => new Promise((resolve) => setTimeout(resolve, 30))
const stored = () => Object.fromEntries(Object.keys(localStorage).map((key) => [key, localStorage.getItem(key)]))

/** Simulates the start after the browser was killed, with the entries that it had saved to disk. */
function killAndStartFrom(onDisk: Record<string, string | null>): Promise<string[]> {
  // IndexedDB is left alone, so it still has the changes that the copy lacks.
  localStorage.clear()
  for (const [key, value] of Object.entries(onDisk)) localStorage.setItem(key, value!)
  return recoverLostEntries().inTime
}

afterEach(() => void vi.restoreAllMocks())

test('after the browser was killed, the last writes and removals are restored', async () => {
  durableStore.write('session', 'ann')
  durableStore.write('draft', '早')
  // The copy includes the time of the last write. If that is 101, the next two changes get at
  // least 102 and 103, even within the same millisecond, and so count as lost.
  const onDisk = stored()
  durableStore.write('draft', '早上好')
  durableStore.remove('session')
  await wait()
  expect((await killAndStartFrom(onDisk)).sort()).toEqual(['draft', 'session'])
  expect([localStorage.getItem('draft'), localStorage.getItem('session')]).toEqual(['早上好', null])
})

test('an entry that the browser has saved is not replaced by an older copy', async () => {
  durableStore.write('draft', '旧')
  await wait()
  // IndexedDB keeps the old text, but localStorage has the time of the new one, so the old copy
  // isn't newer and stays unused.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  durableStore.write('draft', '新')
  await wait()
  expect(await killAndStartFrom(stored())).toEqual([])
  expect(localStorage.getItem('draft')).toBe('新')
})

test('entries that are found late are restored too, unless they have changed since', async () => {
  durableStore.write('session', 'ann')
  durableStore.write('draft', '早')
  const onDisk = stored()
  durableStore.remove('session')
  durableStore.write('draft', '早上好')
  await wait()
  localStorage.clear()
  for (const [key, value] of Object.entries(onDisk)) localStorage.setItem(key, value!)
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const { inTime, late } = recoverLostEntries()
  // No `await` comes before this, so the time limit passes before the database can answer, and
  // localStorage is copied for the later comparison.
  vi.advanceTimersByTime(2000)
  vi.useRealTimers()
  expect(await inTime).toEqual([])
  // This differs from that copy, so the draft is kept. The session is unchanged, so its removal is
  // still applied.
  localStorage.setItem('draft', '晚上好')
  expect(await late).toEqual(['session'])
  expect([localStorage.getItem('draft'), localStorage.getItem('session')]).toEqual(['晚上好', null])
})
