import { toast } from 'sonner'
import { createStore } from 'zustand'
import { isNetworkClassError } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { runExclusive } from '@/core/storage/runExclusive'
import { messageOf } from '@/core/text/messageOf'

/**
 * Where the turns of a queue are stored. Other windows may send or remove turns too, so every change starts from the
 * stored list.
 */
export interface QueueStorage<Turn> {
  /** The key in the browser's storage, which all windows share. */
  key: string
  read: () => readonly Turn[]
  write: (turns: readonly Turn[]) => void
}

interface Waiting {
  id: string
  /**
   * True if the message was written while no round was running. It is sent at once, before the turns that wait for the
   * end of a round.
   */
  isDue?: boolean
}

export interface Round {
  id: string
  status: string
  completedAt?: string | null
}

interface WaitingState<Turn> {
  /** The queued turns. The first one is sent next. */
  items: readonly Turn[]
  /** Why the first turn was refused. While this is set, nothing is sent automatically. */
  error?: string
  /** The turn that is being sent. */
  sendingId?: string
}

/** Resolves to `false` if the turn has to stay in the queue. */
type Deliver<Turn> = (turn: Turn) => Promise<unknown>

/**
 * The user's messages ("turns") that wait until the assistant has finished its current round of work. Whenever a round
 * ends, the next message is sent.
 */
export class TurnQueue<Turn extends Waiting> {
  readonly store
  /**
   * Whether messages from an earlier visit were in the device's storage. They may be days old, so opening the
   * conversation doesn't send them. They are sent when the next round ends.
   */
  private readonly hasOldTurns
  private latest?: Round
  /** The end of a round after which a turn was already sent. The server may report the same end again. */
  private servedEnd = ''
  private isSending = false
  private hasLostConnection = false
  private deliver?: Deliver<Turn>

  constructor(
    private readonly storage: QueueStorage<Turn>,
    /**
     * The final statuses of a round after which the next turn is sent automatically. After any other end, the user
     * decides.
     */
    private readonly continuesAfter: readonly string[],
  ) {
    const items = storage.read()
    this.hasOldTurns = items.length > 0
    this.store = createStore<WaitingState<Turn>>(() => ({ items }))
  }

  /**
   * Called by a page that can send the turns. Returns the function to call when the user leaves that page. While no
   * such page is open, all turns wait.
   */
  readonly enter = (deliver: Deliver<Turn>): (() => void) => {
    this.deliver = deliver
    const onStorage = ({ key }: StorageEvent) => (key === null || key === this.storage.key) && this.readAgain()
    window.addEventListener('storage', onStorage)
    this.readAgain()
    const retryIfLost = () => this.hasLostConnection && this.retry()
    if (networkStatusMonitor.get().state === 'online') retryIfLost()
    const stopWaiting = whenServerReturns(retryIfLost)
    return () => {
      window.removeEventListener('storage', onStorage)
      stopWaiting()
      if (this.deliver === deliver) this.deliver = undefined
    }
  }

  /** Called with the latest round, whenever the server has reported it. */
  readonly follow = (latest: Round | null): void => {
    if (!latest) return
    const isFirst = !this.latest
    this.latest = latest
    if (isFirst && this.hasOldTurns) this.servedEnd = this.endOfRound()
    this.sendNextIfDue()
  }

  readonly add = (turn: Turn): void => {
    const isBefore = ({ isDue }: Turn) => isDue || !turn.isDue
    this.change((turns) => [...turns.filter(isBefore), turn, ...turns.filter((each) => !isBefore(each))], {
      error: undefined,
    })
    // The round may have ended while the turn's pictures were being uploaded. Then the turn can be sent now.
    this.sendNextIfDue()
  }

  readonly remove = (id: string): void => {
    const isFirst = this.store.getState().items[0]?.id === id
    this.change((turns) => turns.filter((turn) => turn.id !== id), isFirst ? { error: undefined } : {})
  }

  readonly clear = (): void => this.change(() => [], { error: undefined })

  readonly move = (id: string, by: -1 | 1): void =>
    this.change((turns) => {
      const from = turns.findIndex((turn) => turn.id === id)
      const [turn, other] = [turns[from], turns[from + by]]
      if (!turn || !other) return turns
      return turns.map((each) => (each === turn ? other : each === other ? turn : each))
    })

  readonly retry = (): void => {
    const [first] = this.store.getState().items
    this.store.setState({ error: undefined })
    if (first) void this.send(first)
  }

  /** Sends a turn now, even if others are ahead of it in the queue. */
  readonly sendNow = (id: string): void => {
    const turn = this.store.getState().items.find((each) => each.id === id)
    if (turn) void this.send(turn, '立即发送失败').then((isSent) => isSent && toast.success('已发送'))
  }

  /**
   * Sends one turn at a time, across all windows. Resolves to false if the turn has to wait, or if another window has
   * sent it.
   */
  readonly take = async (id: string, deliver: Deliver<Turn>): Promise<boolean> => {
    if (this.isSending) return false
    this.isSending = true
    this.store.setState({ sendingId: id })
    try {
      return await runExclusive(`waiting-turns:${this.storage.key}`, async () => {
        const turn = this.storage.read().find((each) => each.id === id)
        // The turn stays stored until it has arrived, so nothing is lost if the window closes meanwhile.
        const isSent = turn !== undefined && (await deliver(turn)) !== false
        this.change((turns) => (isSent ? turns.filter((each) => each.id !== id) : turns))
        return isSent
      })
    } finally {
      this.isSending = false
      this.store.setState({ sendingId: undefined })
    }
  }

  /** Called when another window may have changed the stored list. */
  private readAgain(): void {
    const { items, error } = this.store.getState()
    const now = this.storage.read()
    this.store.setState({ items: now, error: now[0]?.id === items[0]?.id ? error : undefined })
  }

  private sendNextIfDue(): void {
    const { items, error } = this.store.getState()
    if (items[0] && !error && (items[0].isDue || this.endOfRound() !== this.servedEnd)) void this.send(items[0])
  }

  /**
   * Identifies the end of the latest round. If that round is still running or was stopped, returns `servedEnd`, so that
   * no turn is sent.
   */
  private endOfRound(): string {
    const { id, status, completedAt } = this.latest ?? { id: '', status: '' }
    return this.continuesAfter.includes(status) ? `${id} ${completedAt ?? ''}` : this.servedEnd
  }

  private async send(turn: Turn, failed = turn.isDue ? '发送失败' : '待发送消息发送失败'): Promise<boolean> {
    if (this.isSending || !this.deliver) return false
    this.servedEnd = this.endOfRound()
    this.store.setState({ error: undefined })
    this.hasLostConnection = false
    try {
      return await this.take(turn.id, this.deliver)
    } catch (failure) {
      appLogger.warnUnlessTransient(`[Task] ${failed}`, failure)
      const error = messageOf(failure, `${failed}，请重试`)
      this.hasLostConnection = isNetworkClassError(failure) || networkStatusMonitor.get().state !== 'online'
      this.change((turns) => [turn, ...turns.filter(({ id }) => id !== turn.id)], { error })
      toast.error(`${failed}：${error}`)
      return false
    } finally {
      this.sendNextIfDue()
    }
  }

  /** Changes the stored list and not the one in memory, because another window may have changed the stored one. */
  private change(
    edit: (turns: readonly Turn[]) => readonly Turn[],
    state: Pick<WaitingState<Turn>, 'error'> = {},
  ): void {
    const items = edit(this.storage.read())
    this.storage.write(items)
    this.store.setState({ ...state, items })
  }
}
