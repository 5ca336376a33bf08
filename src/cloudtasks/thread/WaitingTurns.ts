import { toast } from 'sonner'
import { createStore } from 'zustand'
import { isNetworkClassError } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { runExclusive } from '@/core/storage/runExclusive'
import { messageOf } from '@/core/text/messageOf'

/** Where the turns are kept. What stands there leads: other windows may take turns out of it. */
export interface Shelf<Turn> {
  /** The entry of the browser's store that all windows share. */
  key: string
  read: () => readonly Turn[]
  write: (turns: readonly Turn[]) => void
}

interface Waiting {
  id: string
  /** Said while no round ran: it goes out at once, ahead of those that wait for the end of one. */
  isDue?: boolean
}

export interface Round {
  id: string
  status: string
  completedAt?: string | null
}

interface WaitingState<Turn> {
  /** The first one goes out next. */
  items: readonly Turn[]
  /** Why the first one was not taken. Nothing goes out by itself until it has been sent, or taken out. */
  error?: string
  /** It is on its way. */
  sendingId?: string
}

/** Answers `false` when the turn has to wait on. */
type Deliver<Turn> = (turn: Turn) => Promise<unknown>

/** The messages that wait for the end of a round. After each end the next one goes out. */
export class WaitingTurns<Turn extends Waiting> {
  readonly store
  /** Written on an earlier page, days ago perhaps: only a round that ends on view sends them. */
  private readonly hasOldTurns
  private latest?: Round
  /** The end after which a turn went out already: the list of rounds may lag behind. */
  private servedEnd = ''
  private isSending = false
  private hasLostLink = false
  private deliver?: Deliver<Turn>

  constructor(
    private readonly shelf: Shelf<Turn>,
    /** The states in which a round has ended by itself. After any other end the user decides what comes next. */
    private readonly goesOnAfter: readonly string[],
  ) {
    const items = shelf.read()
    this.hasOldTurns = items.length > 0
    this.store = createStore<WaitingState<Turn>>(() => ({ items }))
  }

  /** To be called by the page that can send them; gives back how to leave. Until the next page comes, all wait. */
  readonly enter = (deliver: Deliver<Turn>): (() => void) => {
    this.deliver = deliver
    const onStorage = ({ key }: StorageEvent) => (key === null || key === this.shelf.key) && this.readAgain()
    window.addEventListener('storage', onStorage)
    this.readAgain()
    const tryAgain = () => this.hasLostLink && this.retry()
    if (networkStatusMonitor.get().state === 'online') tryAgain()
    const stopWaiting = whenServerReturns(tryAgain)
    return () => {
      window.removeEventListener('storage', onStorage)
      stopWaiting()
      if (this.deliver === deliver) this.deliver = undefined
    }
  }

  /** To be called with the latest round whenever the server has told it. */
  readonly follow = (latest: Round | null): void => {
    if (!latest) return
    const isFirst = !this.latest
    this.latest = latest
    if (isFirst && this.hasOldTurns) this.servedEnd = this.end()
    this.goOn()
  }

  readonly add = (turn: Turn): void => {
    const isBefore = ({ isDue }: Turn) => isDue || !turn.isDue
    this.change((turns) => [...turns.filter(isBefore), turn, ...turns.filter((each) => !isBefore(each))], {
      error: undefined,
    })
    // Its pictures may have gone up for longer than the round took.
    this.goOn()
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

  /** Out of turn. */
  readonly sendNow = (id: string): void => {
    const turn = this.store.getState().items.find((each) => each.id === id)
    if (turn) void this.send(turn, '立即发送失败').then((isSent) => isSent && toast.success('已发送'))
  }

  /** Sends one of them, one after the other over all windows. False when it waits on, or another window has sent it. */
  readonly take = async (id: string, deliver: Deliver<Turn>): Promise<boolean> => {
    if (this.isSending) return false
    this.isSending = true
    this.store.setState({ sendingId: id })
    try {
      return await runExclusive(`waiting-turns:${this.shelf.key}`, async () => {
        const turn = this.shelf.read().find((each) => each.id === id)
        // It stays until it has arrived: a window that closes in between loses nothing.
        const isSent = turn !== undefined && (await deliver(turn)) !== false
        this.change((turns) => (isSent ? turns.filter((each) => each.id !== id) : turns))
        return isSent
      })
    } finally {
      this.isSending = false
      this.store.setState({ sendingId: undefined })
    }
  }

  /** Another window may have changed the shelf. */
  private readAgain(): void {
    const { items, error } = this.store.getState()
    const now = this.shelf.read()
    this.store.setState({ items: now, error: now[0]?.id === items[0]?.id ? error : undefined })
  }

  private goOn(): void {
    const { items, error } = this.store.getState()
    if (items[0] && !error && (items[0].isDue || this.end() !== this.servedEnd)) void this.send(items[0])
  }

  /** The end of the latest round; the served one while it goes on, or was stopped. */
  private end(): string {
    const { id, status, completedAt } = this.latest ?? { id: '', status: '' }
    return this.goesOnAfter.includes(status) ? `${id} ${completedAt ?? ''}` : this.servedEnd
  }

  private async send(turn: Turn, failed = turn.isDue ? '发送失败' : '待发送消息发送失败'): Promise<boolean> {
    if (this.isSending || !this.deliver) return false
    this.servedEnd = this.end()
    this.store.setState({ error: undefined })
    this.hasLostLink = false
    try {
      return await this.take(turn.id, this.deliver)
    } catch (failure) {
      appLogger.warnUnlessTransient(`[Task] ${failed}`, failure)
      const error = messageOf(failure, `${failed}，请重试`)
      this.hasLostLink = isNetworkClassError(failure) || networkStatusMonitor.get().state !== 'online'
      this.change((turns) => [turn, ...turns.filter(({ id }) => id !== turn.id)], { error })
      toast.error(`${failed}：${error}`)
      return false
    } finally {
      this.goOn()
    }
  }

  /** Always from the shelf: another window may have changed it a moment ago. */
  private change(
    edit: (turns: readonly Turn[]) => readonly Turn[],
    state: Pick<WaitingState<Turn>, 'error'> = {},
  ): void {
    const items = edit(this.shelf.read())
    this.shelf.write(items)
    this.store.setState({ ...state, items })
  }
}
