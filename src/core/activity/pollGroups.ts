import { appLogger } from '../log/appLogger'
import { failureText } from '../log/networkFailures'

export interface PollSubscriber {
  key: string
  /** Whether to poll at once. This only applies to the first subscriber of a group. */
  immediate: boolean
  intervalMs: number
  poll: (signal: AbortSignal) => Promise<unknown>
  receive: (data: unknown) => void
}

interface PollGroup {
  /** In the order of their subscription. The `poll` function of the first one is used. */
  subscribers: Set<PollSubscriber>
  failures: number
  timer?: ReturnType<typeof setTimeout>
  controller?: AbortController
}

const MAX_BACKOFF_MS = 300_000

/** Subscribers with the same key share one group, one timer and one request. */
const groups = new Map<string, PollGroup>()

export function subscribeToPoll(subscriber: PollSubscriber): () => void {
  const { key, immediate, intervalMs } = subscriber
  const group: PollGroup = groups.get(key) ?? { subscribers: new Set(), failures: 0 }
  groups.set(key, group)
  group.subscribers.add(subscriber)
  if (group.timer === undefined && !group.controller) schedule(group, immediate ? 0 : intervalMs)
  return () => {
    group.subscribers.delete(subscriber)
    if (group.subscribers.size || groups.get(key) !== group) return
    clearTimeout(group.timer)
    group.controller?.abort()
    groups.delete(key)
  }
}

function schedule(group: PollGroup, delay: number): void {
  group.timer = setTimeout(() => void run(group), delay)
}

async function run(group: PollGroup): Promise<void> {
  const [first] = group.subscribers
  if (!first || group.controller) return
  const controller = new AbortController()
  group.controller = controller
  try {
    const data = await first.poll(controller.signal)
    if (controller.signal.aborted) return
    group.failures = 0
    group.subscribers.forEach((subscriber) => deliver(subscriber, data))
  } catch {
    group.failures += 1
  } finally {
    group.controller = undefined
    if (group.subscribers.size && !controller.signal.aborted) schedule(group, nextDelay(group))
  }
}

/**
 * Passes data to one subscriber and catches its errors. Otherwise the other subscribers would get no data, and the
 * request would count as failed.
 */
function deliver(subscriber: PollSubscriber, data: unknown): void {
  try {
    subscriber.receive(data)
  } catch (failure) {
    appLogger.error('[Polling] 轮询结果处理失败', { error: failureText(failure) })
  }
}

/**
 * After failures the delay grows and gets a random part, so that many devices don't send their requests at the same
 * moment when the server is back.
 */
function nextDelay({ subscribers, failures }: PollGroup): number {
  const base = Math.min(...[...subscribers].map(({ intervalMs }) => intervalMs))
  if (!failures) return base
  return Math.min(MAX_BACKOFF_MS, base * 2 ** Math.min(failures, 6)) * (0.8 + Math.random() * 0.4)
}
