/** What is being sent and kept on the device meanwhile. When a window ends, another one may take over what it left. */
export class UnderWay {
  /** Of this window, each with what ends its lock. */
  private readonly here = new Map<string, () => void>()

  constructor(private readonly lockPrefix: string) {}

  begin(id: string): void {
    const ended = new Promise<void>((end) => this.here.set(id, end))
    void navigator.locks?.request(this.lockPrefix + id, () => ended)
  }

  isHere = (id: string): boolean => this.here.has(id)

  end(id: string): void {
    this.here.get(id)?.()
    this.here.delete(id)
  }

  /** The entries that no window is sending any more. */
  async abandoned<Kept>(kept: readonly Kept[], idOf: (entry: Kept) => string): Promise<Kept[]> {
    const held = new Set((await navigator.locks?.query())?.held?.map(({ name }) => name))
    return kept.filter((entry) => !this.here.has(idOf(entry)) && !held.has(this.lockPrefix + idOf(entry)))
  }
}
