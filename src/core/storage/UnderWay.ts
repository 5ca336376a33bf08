/**
 * What the app is busy with while the device keeps it: a page that is being written on, a message that goes out. When a
 * window ends, its locks end with it, and another one may take over what it has left.
 */
export class UnderWay {
  /** Of this window, each with what ends its locks. */
  private readonly here = new Map<string, (() => void)[]>()

  constructor(private readonly lockPrefix = '') {}

  /** Once for each `end`: two messages from one place may be on their way. */
  begin(id: string): void {
    const ended = new Promise<void>((end) => this.here.set(id, [...(this.here.get(id) ?? []), end]))
    // Where it is refused, only this window knows.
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

  /** The entries that no window is busy with any more. */
  async abandoned<Kept>(kept: readonly Kept[], idOf: (entry: Kept) => string): Promise<Kept[]> {
    if (!kept.length) return []
    const held = new Set((await navigator.locks?.query())?.held?.map(({ name }) => name))
    return kept.filter((entry) => !this.here.has(idOf(entry)) && !held.has(this.lockPrefix + idOf(entry)))
  }
}
