/*
 * Puts the app's pull and its diary query on `window`, where the benchmark can call them without
 * the app's interface. The user id is stored before either can be called, and both use the same
 * one.
 */
import { keyValueStore } from '@/core/storage/keyValueStore'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { pullFromServer } from '@/sync/pull/pullFromServer'

const USER = 'me'
keyValueStore.write('userId', USER)

/** What this page offers to the benchmark. */
const records = {
  pull: () => pullFromServer(USER),

  async readLatest(): Promise<{ ms: number; total: number }> {
    const start = performance.now()
    const { total } = await diaryRepository.getPage(USER, { limit: 20 })
    return { ms: performance.now() - start, total }
  },
}

declare global {
  interface Window {
    records: typeof records
  }
}
window.records = records
