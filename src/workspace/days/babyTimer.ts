import { keyValueStore } from '@/core/storage/keyValueStore'

/** What can be timed, in the order of the buttons. */
export const CARE_TIMER_KINDS = [
  { datasetId: 'baby_sleep', label: '睡眠' },
  { datasetId: 'baby_feed', label: '亲喂' },
  { datasetId: 'baby_pump', label: '吸奶' },
] as const

export interface BabyTimer {
  datasetId: string
  startedAt: number
}

/** Only the start is kept, so the time goes on while the app is closed. */
const keyOf = (userId: string): string => `velmorine:baby-timer:${userId}`

export function readBabyTimer(userId?: string): BabyTimer | undefined {
  try {
    const stored = userId && keyValueStore.read(keyOf(userId))
    const { datasetId, startedAt } = JSON.parse(stored || 'null') as BabyTimer
    const isKnown = CARE_TIMER_KINDS.some((kind) => kind.datasetId === datasetId)
    return isKnown && Number.isFinite(startedAt) ? { datasetId, startedAt } : undefined
  } catch {
    return undefined
  }
}

export function keepBabyTimer(userId: string | undefined, timer?: BabyTimer): void {
  if (!userId) return
  if (timer) keyValueStore.write(keyOf(userId), JSON.stringify(timer))
  else keyValueStore.remove(keyOf(userId))
}

/** In minutes with one decimal. */
export const timedMinutes = ({ startedAt }: BabyTimer, now: number): number =>
  Math.max(0, Math.round((now - startedAt) / 6000) / 10)
