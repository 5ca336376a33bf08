import { unlessPageIsLeft } from '@/core/activity/unlessPageIsLeft'
import { appLogger } from '@/core/log/appLogger'
import { failureText, isTransientNetworkError } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { formatDateTime } from '@/core/text/dateTexts'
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

/** What one turn carries beside its text. */
export interface ReplyOptions {
  skipUserMessage?: boolean
  /** Of a turn whose answer was lost on its way. Under a new id the server would do once more what was asked. */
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

/** Acts on what the server's tools did, beside the text: the owners of players, timers and themes fill it. */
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
  /** A sign that the companion gives when something went wrong. */
  onNotice(): void
}

export interface ReplyOutcome {
  /** The turn never reached the server, so its text goes back. */
  needsRecovery: boolean
  /** Nothing came back, but the server may have heard the turn: told again under this id it is the same one. */
  turnId?: string
  /** Stopped so early that the turn may or may not have arrived. */
  isUncertain?: boolean
}

type Data = Record<string, unknown>

/** A timer this late has slept with its page: what came meanwhile is still to be read. */
const OVERSLEPT_MS = 1_000

/** So long the server may still send what belongs to a finished reply. */
const LATE_EVENTS_MS = 10_000

const textOf = (payload: unknown): string => (typeof payload === 'string' ? payload : '')

/** One reply of the assistant, from the user's turn to its last word. */
export class ReplyRun {
  private streamId = generateUuid()
  private isToldAgain = false
  private readonly controller = new AbortController()
  private readonly shownCards = new Set<string>()
  /** Blocks that are still being built. */
  private readonly openBlocks = new Set<string>()
  private isStopped = false
  private isConfirmed = false
  private hasFailed = false
  private hasEnded = false
  private replyId = ''
  /** The server's copy of this reply, once the history has brought it. */
  private whole: WholeReply | undefined
  private silence: ReturnType<typeof setTimeout> | undefined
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
    // A question that comes along may not have been heard before.
    this.isToldAgain = Boolean(turnId && options.skipUserMessage)
    this.streamId = turnId ?? this.streamId
    const reply = { ...emptyReply(sessionId), turnId: this.streamId }
    this.replyId = reply.streamId
    this.throttle.set(reply)
    this.throttle.flush()
    // Events after the last word are still handled, and the turn does not wait for them.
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
      // The server goes on when the page is left, and the next page waits for the answer.
      await unlessPageIsLeft(async () => {
        for await (const event of this.server.chatStream(content, sessionId, request)) {
          if (this.isStopped) break
          this.receive(event)
          this.awaitSilence()
          if (this.hasFailed) break
        }
      })
      // A stream that just ends has lost its end on the way.
      if (!this.hasEnded && !this.isStopped) {
        this.fail()
        // Told in the same way twice, it will never be whole.
        if (this.isToldAgain) this.throttle.change((reply) => ({ ...reply, turnId: undefined }))
      }
    } catch (failure) {
      this.handleBreak(failure, options)
    } finally {
      clearTimeout(this.silence)
      // Leaving the loop does not close the connection.
      this.controller.abort()
      // Blocks without a stream are never finished; they would seem to load for ever.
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

  /** A connection that died without a sign hangs for minutes: after a silence the reply ends with the server's copy. */
  endWith(whole: WholeReply | undefined): void {
    this.whole = whole
    this.awaitSilence()
  }

  private awaitSilence(): void {
    clearTimeout(this.silence)
    const { whole } = this
    if (!whole || this.isStopped || this.hasEnded || this.hasFailed) return
    const due = Date.now() + whole.patience
    this.silence = setTimeout(() => {
      if (Date.now() > due + OVERSLEPT_MS) this.awaitSilence()
      else this.takeWhole(whole.answer)
    }, whole.patience)
  }

  private takeWhole(answer: ChatMessage): void {
    this.hasEnded = true
    // With the answer the history has brought the blocks that were finished without this page.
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

  /** What the server says of its refusal stands there in place of the general words. */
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
    // The turn never arrived: its text goes back to where it was written, and no bubble answers it.
    if (isNetwork && !this.isConfirmed && !skipUserMessage) this.throttle.set(null)
  }

  /** An event that is not as it should be costs only itself: the words around it are sound. */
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
        onPendingCard: (message) => callbacks.onCardCreated?.(message),
        onAsyncTask: (taskId, toolName) => callbacks.onAsyncTaskCreated?.(taskId, toolName),
      },
    )
    if (isCard) return
    // By now the next reply may be on its way.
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
        // By the server's clock, as the question from now on: another minute would stand between them.
        change((reply) => {
          const { createdAt: asked } = serverTimes(textOf(data.timestamp))
          return asked && formatDateTime(asked) !== formatDateTime(reply.shownAt!)
            ? { ...reply, shownAt: asked }
            : reply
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
