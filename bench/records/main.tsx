import { keyValueStore } from '@/core/storage/keyValueStore'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { pullFromServer } from '@/sync/pull/pullFromServer'

const USER = 'me'
keyValueStore.write('userId', USER)

/** What this page offers to whoever measures. */
const records = {
  /** The longest time in ms for which a tap would have waited while everything of the server was compared. */
  async pull(): Promise<number> {
    let longest = 0
    const watch = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration)
    })
    watch.observe({ entryTypes: ['longtask'] })
    await pullFromServer(USER)
    await new Promise((reported) => setTimeout(reported, 500))
    watch.disconnect()
    return longest
  },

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
