/**
 * Marks stored items that a window is working on: a draft that is being edited, or a message that is being sent. Each
 * mark is a Web Lock. When a window is closed, its locks are released, and another window can take over its items.
 */
export class ItemLocks {
  /** The items of this window, each with the functions that release its locks. */
  private readonly here = new Map<string, (() => void)[]>()

  constructor(private readonly lockPrefix = '') {}

  /**
   * The same item may be begun twice, for example a chat in which two messages are being sent. So every `begin` needs
   * its own `end`.
   */
  begin(id: string): void {
    const ended = new Promise<void>((end) => this.here.set(id, [...(this.here.get(id) ?? []), end]))
    // If the browser refuses the lock, this window continues without it. Another window may then take over the item.
    const { locks } = globalThis.navigator ?? {}
    locks?.request(this.lockPrefix + id, { mode: 'shared' }, () => ended).catch(() => undefined)
  }

  isHere = (id: string): boolean => this.here.has(id)

  end(id: string): void {
    const [end, ...others] = this.here.get(id) ?? []
    end?.()
    if (others.length) this.here.set(id, others)
    else this.here.delete(id)
  }

  /** The items that no window is working on any more. */
  async abandoned<Kept>(kept: readonly Kept[], idOf: (entry: Kept) => string): Promise<Kept[]> {
    if (!kept.length) return []
    const held = new Set((await navigator.locks?.query())?.held?.map(({ name }) => name))
    return kept.filter((entry) => !this.here.has(idOf(entry)) && !held.has(this.lockPrefix + idOf(entry)))
  }
}
