import { ignorePageLeaveErrors } from '@/core/activity/ignorePageLeaveErrors'
import { appLogger } from '@/core/log/appLogger'
import { failureText, isTransientNetworkError } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { messageOf } from '@/core/text/messageOf'
import { useUiBlockStore } from '../messages/uiBlockStore'
import type { ChatContext, ChatMessage, ChatStreamEvent, ReplyMessage, UiBlockSpec } from '../types'
import { handleCardEvent } from './cardEvents'
import { markReplyExpanded } from './expandedReplies'
import {
  addImages,
  appendContent,
  appendThinking,
  endThinking,
  failReply,
  finishReply,
  serverTimes,
  startThinking,
  type ReplyEnd,
} from './replyText'
import { ReplyThrottle } from './ReplyThrottle'
import type { WholeReply } from './wholeReply'

/** Options of a turn (a question and its reply), besides the text of the question. */
export interface ReplyOptions {
  skipUserMessage?: boolean
  /** The id of an earlier turn whose reply was lost. With a new id, the server would carry out the request twice. */
  turnId?: string
  [option: string]: unknown
}

export interface ReplyCallbacks {
  onReplyUpdate(reply: ReplyMessage | null): void
  onCardCreated?(message: ChatMessage): void
  onError?(error: Error): void
  onUserMessageSaved?(saved: { id: string; timestamp?: string }): void
  onAsyncTaskCreated?(taskId: string, toolName: string): void
  onComplexTaskStarted?(): void
}

/** Applies the result of a server tool on the device, for example to the player, a timer or the theme. */
export type ToolResultHandler = (data: unknown, reply: ReplyHandle) => void

export interface ReplyHandle {
  change(next: (reply: ReplyMessage) => ReplyMessage): void
  onComplexTaskStarted(): void
}

interface ReplyServer {
  chatStream(
    content: string,
    sessionId: string | undefined,
    options: Record<string, unknown> & { signal: AbortSignal },
  ): AsyncIterable<ChatStreamEvent>
  stopChatStream(streamId: string): Promise<unknown>
}

interface ReplyEffects {
  onToolResult: ToolResultHandler
  onGrowthAward(award: unknown): void
  /** Lets the companion react when a reply fails. */
  onNotice(): void
}

export interface ReplyOutcome {
  /** The server hasn't confirmed the question, so its text goes back into the composer. */
  needsRecovery: boolean
  /**
   * Id of this turn, if the server may have received the question without confirming it. A retry must use the same id,
   * or the server could carry out the question twice.
   */
  turnId?: string
  /** The user has stopped the turn so early that it is unknown whether the server has received the question. */
  isUncertain?: boolean
}

type Data = Record<string, unknown>

/**
 * If a timer fires this many milliseconds late, the page was suspended. The events that arrived meanwhile must then be
 * read before the stream counts as silent.
 */
const SUSPENDED_MS = 1_000

/** How long the server may still send events after the end of a reply. */
const LATE_EVENTS_MS = 10_000

const textOf = (payload: unknown): string => (typeof payload === 'string' ? payload : '')

/** Requests one reply of the assistant and builds it from the events of the stream. */
export class ReplyRun {
  private streamId = generateUuid()
  private isRetry = false
  private readonly controller = new AbortController()
  private readonly shownCards = new Set<string>()
  /** Ids of UI blocks that are still streaming. */
  private readonly openBlocks = new Set<string>()
  private isStopped = false
  private isConfirmed = false
  private hasFailed = false
  private hasEnded = false
  private replyId = ''
  /** The server's finished copy of this reply, if the history has brought it before the stream has ended. */
  private whole: WholeReply | undefined
  private silenceTimer: ReturnType<typeof setTimeout> | undefined
  private end!: () => void
  private readonly ended = new Promise<void>((resolve) => {
    this.end = resolve
  })

  constructor(
    private readonly throttle: ReplyThrottle,
    private readonly server: ReplyServer,
    private readonly callbacks: () => ReplyCallbacks,
    private readonly effects: ReplyEffects,
  ) {}

  /** Resolves when the reply has ended. */
  async run(
    content: string,
    sessionId: string | undefined,
    context: ChatContext | undefined,
    { turnId, ...options }: ReplyOptions,
  ): Promise<ReplyOutcome> {
    // True if the server already has the question, and only its lost reply is requested again.
    this.isRetry = Boolean(turnId && options.skipUserMessage)
    this.streamId = turnId ?? this.streamId
    const reply = { ...emptyReply(sessionId), turnId: this.streamId }
    this.replyId = reply.streamId
    this.throttle.set(reply)
    this.throttle.flush()
    // The turn is over when the reply has ended. Events that come later are still handled.
    await Promise.race([this.ended, this.read(content, sessionId, context, options)])
    const isOpen = !this.isConfirmed && !options.skipUserMessage
    const needsRecovery = this.hasFailed && isOpen && !this.isStopped
    return {
      needsRecovery,
      ...(needsRecovery && !this.hasEnded && { turnId: this.streamId }),
      ...(this.isStopped && isOpen && { isUncertain: true }),
    }
  }

  private async read(
    content: string,
    sessionId: string | undefined,
    context: ChatContext | undefined,
    options: ReplyOptions,
  ): Promise<void> {
    const { signal } = this.controller
    const request = { ...options, context, streamId: this.streamId, signal }
    try {
      // If the user closes or reloads the page, the reply hasn't failed: the server finishes it, and the app shows it
      // later.
      await ignorePageLeaveErrors(async () => {
        for await (const event of this.server.chatStream(content, sessionId, request)) {
          if (this.isStopped) break
          this.receive(event)
          this.restartSilenceTimer()
          if (this.hasFailed) break
        }
      })
      // No `done` event has arrived, so the stream was interrupted.
      if (!this.hasEnded && !this.isStopped) {
        this.fail()
        // This retry was interrupted too. Remove the turn id, so that the next retry requests a new reply.
        if (this.isRetry) this.throttle.change((reply) => ({ ...reply, turnId: undefined }))
      }
    } catch (failure) {
      this.handleBreak(failure, options)
    } finally {
      clearTimeout(this.silenceTimer)
      // Close the connection, because leaving the loop doesn't do so.
      this.controller.abort()
      // UI blocks that are still open will never be finished. They must not stay in their loading state.
      this.openBlocks.forEach((id) => useUiBlockStore.getState().fail(id))
      if (!this.hasEnded) this.throttle.flush()
    }
  }

  stop(): void {
    if (this.isStopped || this.hasEnded) return
    this.isStopped = true
    this.server.stopChatStream(this.streamId).catch(() => undefined)
    this.controller.abort()
    this.throttle.change((reply) => ({ ...failReply(reply), turnId: undefined }))
    this.end()
  }

  /**
   * Called with the server's finished copy of the reply as soon as the history contains it. The reply then ends with
   * this copy when the stream has been silent for some time. Otherwise a dead connection could hang for minutes.
   */
  endWith(whole: WholeReply | undefined): void {
    this.whole = whole
    this.restartSilenceTimer()
  }

  private restartSilenceTimer(): void {
    clearTimeout(this.silenceTimer)
    const { whole } = this
    if (!whole || this.isStopped || this.hasEnded || this.hasFailed) return
    const due = Date.now() + whole.maxSilenceMs
    this.silenceTimer = setTimeout(() => {
      if (Date.now() > due + SUSPENDED_MS) this.restartSilenceTimer()
      else this.takeWhole(whole.answer)
    }, whole.maxSilenceMs)
  }

  private takeWhole(answer: ChatMessage): void {
    this.hasEnded = true
    // The history has brought finished UI blocks together with the reply, so these blocks are no longer open.
    const { blocks } = useUiBlockStore.getState()
    this.openBlocks.forEach((id) => blocks[id]?.spec && this.openBlocks.delete(id))
    markReplyExpanded(answer.id)
    this.throttle.change(({ streamId, sessionId }) => {
      const { content = '' } = answer
      return { ...answer, role: 'assistant', type: 'bot', content, streamId, sessionId, isStreaming: false }
    })
    this.controller.abort()
    this.end()
  }

  /** Marks the reply as failed. `refusal` is the server's reason, which is shown instead of the general error text. */
  private fail(refusal?: Error): void {
    this.hasFailed = true
    this.effects.onNotice()
    this.throttle.change((reply) => failReply(reply, refusal && messageOf(refusal, '')))
  }

  private handleBreak(failure: unknown, { skipUserMessage }: ReplyOptions): void {
    if (this.isStopped || this.hasEnded) return
    const error = failure instanceof Error ? failure : new Error('Unknown error')
    const isNetwork = isTransientNetworkError(error)
    if (isNetwork) appLogger.warn('Bot reply interrupted', { error: error.message })
    else appLogger.error('Bot reply failed', { error: error.message })
    this.fail(isNetwork ? undefined : error)
    this.callbacks().onError?.(error)
    // The server hasn't confirmed the question. Its text goes back into the composer, so no failed reply is shown.
    if (isNetwork && !this.isConfirmed && !skipUserMessage) this.throttle.set(null)
  }

  /** Skips malformed events, so that the rest of the reply is still shown. */
  private receive(event: ChatStreamEvent): void {
    try {
      this.dispatch(event)
    } catch (failure) {
      appLogger.error('[useBotReply] 事件处理失败，已忽略', { type: event.type, error: failureText(failure) })
    }
  }

  private dispatch({ type, data: payload }: ChatStreamEvent): void {
    const data = (payload ?? {}) as Data
    if (this.dispatchBlock(type, data)) return
    const callbacks = this.callbacks()
    const isCard = handleCardEvent(
      { type, data },
      {
        shown: this.shownCards,
        onCard: (message) => callbacks.onCardCreated?.(message),
        onAsyncTask: (taskId, toolName) => callbacks.onAsyncTaskCreated?.(taskId, toolName),
      },
    )
    if (isCard) return
    // Events that arrive after the end of this reply must not change the next one.
    const change = (next: (reply: ReplyMessage) => ReplyMessage) => {
      if (this.throttle.latest?.streamId === this.replyId) this.throttle.change(next)
    }
    switch (type) {
      case 'content':
        change((reply) => appendContent(reply, textOf(payload)))
        break
      case 'image_creating':
        change((reply) => ({
          ...reply,
          pendingImage: { size: data.size as string, contentAtStart: reply.content.length },
        }))
        break
      case 'thinking_start':
        change((reply) => startThinking(reply, data.tools as string[]))
        break
      case 'thinking_content':
        change((reply) => appendThinking(reply, textOf(payload)))
        break
      case 'thinking_end':
        change(endThinking)
        break
      case 'images':
        if (Array.isArray(data.imageIds)) change((reply) => addImages(reply, data.imageIds as string[]))
        break
      case 'growth_award':
        this.effects.onGrowthAward(data)
        break
      case 'tool_result':
        this.effects.onToolResult(data, {
          change,
          onComplexTaskStarted: () => callbacks.onComplexTaskStarted?.(),
        })
        break
      case 'user_message':
        this.isConfirmed = true
        // The question now has the server's time. The reply gets it too, because this device's clock may be wrong: if the
        // reply is interrupted, it must stand above messages that the user writes on another device later.
        change((reply) => {
          const { createdAt } = serverTimes(textOf(data.timestamp))
          return createdAt ? { ...reply, createdAt, shownAt: createdAt } : reply
        })
        this.throttle.flush()
        callbacks.onUserMessageSaved?.(data as { id: string; timestamp?: string })
        break
      case 'done':
        this.hasEnded = true
        markReplyExpanded((data as ReplyEnd).id ?? '')
        change((reply) => finishReply(reply, data))
        this.end()
        setTimeout(() => this.controller.abort(), LATE_EVENTS_MS)
        break
      case 'error':
        this.hasEnded = true
        change((reply) => ({ ...reply, turnId: undefined }))
        this.fail(new Error(textOf(data.message)))
    }
  }

  private dispatchBlock(type: string, { id, lines, spec }: Data): boolean {
    const blocks = useUiBlockStore.getState()
    const blockId = typeof id === 'string' ? id : ''
    switch (type) {
      case 'ui_start':
        if (!blockId) return true
        this.openBlocks.add(blockId)
        blocks.start(blockId)
        return true
      case 'ui_patch':
        if (blockId && Array.isArray(lines)) blocks.patch(blockId, lines as string[])
        return true
      case 'ui_done':
        if (!blockId || !spec) return true
        this.openBlocks.delete(blockId)
        blocks.done(blockId, spec as UiBlockSpec)
        return true
      case 'ui_error':
        if (blockId) blocks.fail(blockId)
        return true
      default:
        return false
    }
  }
}

function emptyReply(sessionId?: string): ReplyMessage {
  const id = `bot-temp-${Date.now()}`
  const now = new Date().toISOString()
  return {
    id,
    streamId: id,
    type: 'bot',
    role: 'assistant',
    content: '',
    isStreaming: true,
    timestamp: now,
    createdAt: now,
    shownAt: now,
    sessionId,
  }
}
