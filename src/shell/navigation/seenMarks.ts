import { keyValueStore } from '@/core/storage/keyValueStore'

/** The tabs and segments that can have a dot for new content. */
export const BADGE_TAB_KEYS = ['assistant', 'memory', 'goals', 'star'] as const
export const BADGE_SEGMENT_KEYS = [
  'memory:diary',
  'goals:tasks',
  'goals:todos',
  'goals:goals',
  'star:track',
  'star:insight',
] as const

export type BadgeTabKey = (typeof BADGE_TAB_KEYS)[number]
export type BadgeSegmentKey = (typeof BADGE_SEGMENT_KEYS)[number]

const SEEN_CHANGED_EVENT = 'velmorine:tab-badges-seen-changed'

/** The time at which each tab or segment was last seen on this device. All users of the device share these times. */
class SeenMarks<Key extends string> {
  constructor(
    private storeKey: string,
    private keys: readonly Key[],
  ) {}

  /** The stored text, by which `useSyncExternalStore` detects changes. */
  readonly getSnapshot = (): string | null => keyValueStore.read(this.storeKey)

  parse(stored: string | null): Partial<Record<Key, number>> {
    try {
      const value: unknown = JSON.parse(stored ?? '')
      if (!value || typeof value !== 'object' || Array.isArray(value)) return {}
      const times = value as Record<string, unknown>
      return Object.fromEntries(
        this.keys.flatMap((key) => (Number.isFinite(times[key]) ? [[key, times[key] as number]] : [])),
      ) as Partial<Record<Key, number>>
    } catch {
      return {}
    }
  }

  mark(key: string, time = Date.now()): void {
    if ((this.keys as readonly string[]).includes(key)) this.write({ ...this.parse(this.getSnapshot()), [key]: time })
  }

  /**
   * Marks a tab or segment as seen when the user leaves it. The existing mark may be later than now: it comes from the
   * server, whose clock may be ahead.
   */
  markLeft(key: string): void {
    const marks: Partial<Record<string, number>> = this.parse(this.getSnapshot())
    this.mark(key, Math.max(Date.now(), marks[key] ?? 0))
  }

  /** Marks everything as seen on a new device, so that it shows no dots for older content. */
  seed(): void {
    const marks = this.parse(this.getSnapshot())
    const missing = this.keys.filter((key) => marks[key] === undefined)
    if (missing.length) this.write({ ...marks, ...Object.fromEntries(missing.map((key) => [key, Date.now()])) })
  }

  isStoredAs(storeKey: string | null): boolean {
    return storeKey === null || storeKey === this.storeKey
  }

  private write(marks: object): void {
    keyValueStore.write(this.storeKey, JSON.stringify(marks))
    window.dispatchEvent(new Event(SEEN_CHANGED_EVENT))
  }
}

export const seenTabs = new SeenMarks('velmorine:tab-badges:seen:v1', BADGE_TAB_KEYS)
export const seenSegments = new SeenMarks('velmorine:tab-badges:segment-seen:v1', BADGE_SEGMENT_KEYS)

export function subscribeSeenMarks(onChange: () => void): () => void {
  const changedElsewhere = ({ key }: StorageEvent) => {
    if (seenTabs.isStoredAs(key) || seenSegments.isStoredAs(key)) onChange()
  }
  window.addEventListener(SEEN_CHANGED_EVENT, onChange)
  window.addEventListener('storage', changedElsewhere)
  return () => {
    window.removeEventListener(SEEN_CHANGED_EVENT, onChange)
    window.removeEventListener('storage', changedElsewhere)
  }
}
