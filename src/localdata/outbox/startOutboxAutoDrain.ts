import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { runExclusive } from '@/core/storage/runExclusive'
import { countPending } from '../countPending'
import { drainOutbox } from './drainOutbox'
import type { OutboxSender } from './offlineWriteEntities'
import { errorMessage, skipRetryDelays, recoverInterruptedOutboxItems } from './outbox'

const INTERVAL_MS = 60_000

/**
 * Sends pending writes now, every minute, and whenever the server becomes reachable again. Returns a function that
 * stops it.
 */
export function startOutboxAutoDrain(sender: OutboxSender): () => void {
  let isStopped = false
  let running: Promise<void> | undefined

  /** The server has become reachable again: retry delays, which can be half an hour long, are skipped. */
  let isBack = false

  const drain = async () => {
    try {
      await runExclusive('outbox', async () => {
        // Only the tab that holds the lock sends, so items that are still marked as being sent were interrupted.
        await recoverInterruptedOutboxItems()
        if (isBack) await skipRetryDelays()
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
