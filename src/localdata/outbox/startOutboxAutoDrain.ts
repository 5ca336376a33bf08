import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { runExclusive } from '@/core/storage/runExclusive'
import { countPending } from '../countPending'
import { drainOutbox } from './drainOutbox'
import type { OutboxSender } from './offlineWriteEntities'
import { errorMessage, hurryOutbox, recoverInterruptedOutboxItems } from './outbox'

const INTERVAL_MS = 60_000

/** Sends what waits at once, whenever the server can be reached again, and every minute; gives back how to stop. */
export function startOutboxAutoDrain(sender: OutboxSender): () => void {
  let isStopped = false
  let running: Promise<void> | undefined

  /** What failed while the server was away has waits of up to half an hour: none of them means anything now. */
  let isBack = false

  const drain = async () => {
    try {
      await runExclusive('outbox', async () => {
        // Only the tab with the lock sends: what still counts as being sent was interrupted.
        await recoverInterruptedOutboxItems()
        if (isBack) await hurryOutbox()
        isBack = false
        if (!isStopped) await drainOutbox(sender)
        countPending()
      })
    } catch (failure) {
      appLogger.warn('[Outbox] 自动 drain 失败（等下一轮）', { error: errorMessage(failure) })
    }
  }
  const trigger = () => {
    if (isStopped || !networkStatusMonitor.canRequest()) return
    running ??= drain().finally(() => {
      running = undefined
    })
  }

  let previous = networkStatusMonitor.get()
  const unsubscribe = networkStatusMonitor.subscribe(() => {
    const next = networkStatusMonitor.get()
    const hasRecovered = next.consecutiveFailures === 0 && previous.consecutiveFailures > 0
    if (next.state === 'online' && previous.state !== 'online') isBack = true
    if (next.state === 'online' && (isBack || hasRecovered)) trigger()
    previous = next
  })
  const timer = setInterval(trigger, INTERVAL_MS)
  trigger()
  return () => {
    isStopped = true
    unsubscribe()
    clearInterval(timer)
  }
}
