import { appLogger } from '@/core/log/appLogger'
import { isNativeApp } from '@/core/platform/platform'
import { warmMediaCache } from '@/localdata/files/mediaWarmup'

type MediaType = 'image' | 'audio' | 'video'

interface PrewarmItem {
  url: string
  type?: MediaType
}

let pending: Required<PrewarmItem>[] = []
/** URLs that are queued or being fetched, so that none is fetched twice. */
const known = new Set<string>()
let running = 0
/** `cancelMediaPrewarm` increases this number. Fetches that are still running then don't start others when they end. */
let generation = 0

const concurrency = (): number => (isNativeApp() ? 4 : 3)

/** Fetches media into the device's cache before they are looked at, a few at a time. */
export function enqueueMediaPrewarm(items: readonly PrewarmItem[]): void {
  const added = items.filter(({ url }) => url && !known.has(url) && known.add(url))
  pending.push(...added.map(({ url, type = 'image' }) => ({ url, type })))
  if (added.length)
    appLogger.debug('[MediaPrewarm] 入队', {
      added: added.length,
      pending: pending.length,
      concurrency: concurrency(),
    })
  pump()
}

export function cancelMediaPrewarm(): void {
  generation += 1
  pending = []
  known.clear()
}

function pump(): void {
  while (running < concurrency() && pending.length) {
    const { url, type } = pending.shift()!
    const startedIn = generation
    running += 1
    void warmMediaCache(url, type)
      .catch(() => false)
      .then(() => {
        running -= 1
        if (startedIn !== generation) return
        known.delete(url)
        pump()
      })
  }
}
