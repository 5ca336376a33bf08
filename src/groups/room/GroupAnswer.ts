import { GroupStreams, type GroupStreamEvent } from '@/services/groupStreams'
import { NO_ANSWER, reasonOf, abortQuestions, type GroupAskRequest } from '../data/groupQuestions'

/** The assistant's answer while it is being written. */
export interface GroupAiStreaming {
  /** Empty before the first words. */
  text: string
  requestedBy: string
  requesterName: string
}

export interface GroupAnswerState {
  aiStreaming: GroupAiStreaming | null
  agentError: string | null
  canRetryAgent: boolean
}

export const NO_GROUP_ANSWER: GroupAnswerState = { aiStreaming: null, agentError: null, canRetryAgent: false }

/** After this time without new text, the answer counts as lost. */
const SILENCE_MS = 120_000
/**
 * How long the answer stays visible after `ai_done`. Otherwise it would disappear for a moment, until the finished
 * message arrives.
 */
const LAST_WORD_MS = 1_000
const UNKNOWN_MEMBER = '群成员'

type Fields = Partial<Record<string, string>>

/** The assistant's answer in a group. All members see it while it is being written. */
export class GroupAnswer {
  private request: GroupAskRequest | undefined
  private onHeard: (() => void) | undefined
  private abortRequest: (() => void) | undefined
  private silenceTimer: ReturnType<typeof setTimeout> | undefined
  /** The user has stopped the answer, so text that still arrives is ignored. */
  private ignoresWords = false

  constructor(
    private readonly groupId: string,
    private readonly state: {
      get: () => GroupAnswerState
      set: (changes: Partial<GroupAnswerState>) => void
    },
  ) {}

  /** A question is being sent or answered. */
  get isAsked(): boolean {
    return this.abortRequest !== undefined
  }

  /**
   * `onHeard` is called when the server has received the question. Until then its text exists only in the input field
   * and must stay there.
   */
  ask = (request: GroupAskRequest, onHeard?: () => void): void => {
    // If the user presses the button again, the same text must not be asked twice.
    if (this.isAsked && this.onHeard && this.request?.content === request.content) return
    this.endRequest()
    this.request = request
    this.onHeard = onHeard
    this.state.set({ agentError: null, canRetryAgent: true })
    const { content, ...about } = request
    const isCurrent = () => this.request === request
    const handlers = {
      onOpen: () => {
        this.onHeard?.()
        this.onHeard = undefined
      },
      onEvent: (event: GroupStreamEvent) => this.followRequest(event),
      onError: (failure: Error) => isCurrent() && this.fail(reasonOf(failure)),
      onClose: () => {
        if (isCurrent()) this.abortRequest = undefined
      },
    }
    this.abortRequest = GroupStreams.streamAgentReply(this.groupId, content, handlers, about)
  }

  retry = (): void => {
    if (this.request) this.ask({ ...this.request }, this.onHeard)
  }

  /** Closes the connection. The server then stops the answer and informs all members. */
  stop = (): void => {
    this.leave()
    abortQuestions(this.groupId)
    this.request = undefined
    this.ignoresWords = true
    this.state.set(NO_GROUP_ANSWER)
  }

  clearError = (): void => this.state.set({ agentError: null })

  /** Called when a member has asked the assistant. */
  begin({ requestedBy = '', requesterName = UNKNOWN_MEMBER }: Fields): void {
    this.ignoresWords = false
    this.state.set({ agentError: null, aiStreaming: { text: '', requestedBy, requesterName } })
    this.endIn(SILENCE_MS)
  }

  addWords(delta = ''): void {
    if (!delta || this.ignoresWords) return
    const { text, ...requester } = this.state.get().aiStreaming ?? {
      text: '',
      requestedBy: '',
      requesterName: UNKNOWN_MEMBER,
    }
    this.state.set({ aiStreaming: { ...requester, text: text + delta } })
    this.endIn(SILENCE_MS)
  }

  end(): void {
    clearTimeout(this.silenceTimer)
    this.state.set({ aiStreaming: null })
  }

  fail(reason = ''): void {
    this.end()
    this.state.set({ agentError: reason || NO_ANSWER })
  }

  /**
   * Called when the group's event stream has reconnected. The server then sends the running answer from the beginning,
   * so the text received so far is dropped.
   */
  handleReconnect(): void {
    const { aiStreaming } = this.state.get()
    if (aiStreaming) this.state.set({ aiStreaming: this.abortRequest ? { ...aiStreaming, text: '' } : null })
  }

  /** Called when the room is closed, or when the answer was stopped. */
  leave(): void {
    clearTimeout(this.silenceTimer)
    this.endRequest()
  }

  private endRequest(): void {
    this.abortRequest?.()
    this.abortRequest = undefined
  }

  private followRequest({ type, data }: GroupStreamEvent): void {
    const { delta, message } = (data ?? {}) as Fields
    if (type === 'ai_delta') this.addWords(delta)
    else if (type === 'error') this.fail(message)
    else if (type === 'ai_done' && this.state.get().aiStreaming) this.endIn(LAST_WORD_MS)
  }

  private endIn(ms: number): void {
    clearTimeout(this.silenceTimer)
    this.silenceTimer = setTimeout(() => this.end(), ms)
  }
}
