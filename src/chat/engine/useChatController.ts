import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { AiApi } from '@/services/AiApi'
import { notifyBackgroundWorkChanged } from '@/services/backgroundWorkEvents'
import {
  removeIfDeletedWhileSending,
  markDeletedWhileSending,
  wasDeletedWhileSending,
} from '@/services/deletedWhileSending'
import { uploadOnce } from '@/services/uploads/uploadOnce'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import type { ChatCardData } from './cards/types'
import { buildChatContext, quoteCardAsText } from './chatContext'
import type { ChatSurface } from './history/sessionGreeting'
import { useChatHistory } from './history/useChatHistory'
import { appendChatCard } from './messages/mergeChatMessages'
import { isClientOnlyMessageId, rowKeyOf } from './messages/messageIds'
import { confirmUserMessage, putReply } from './reply/replyList'
import type { ReplyOptions } from './reply/ReplyRun'
import { useBotReply } from './reply/useBotReply'
import { findWholeReply } from './reply/wholeReply'
import { forgetQuestion } from './send/askAgain'
import type { ChatMessage, ChatReference } from './types'
import { removeOutboxVoice } from './voiceMessages/voiceOutbox'

export interface ChatControllerOptions extends ChatSurface {
  /** The first question, if a page has suggested one. Its topic is `scene`. */
  scenePrompt?: string
  /** For pages that show no conversation: nothing is loaded, and the assistant is never asked. */
  userOnly?: boolean
  onMessageSent?: () => void
  onDeleteMessage?: (id: string) => Promise<void>
  onAsyncTaskCreated?: (taskId: string, toolName: string) => void
}

export interface ChatSendOptions extends ReplyOptions {
  /** A card that the user quotes. */
  card?: ChatCardData
  sceneOverride?: string
  references?: ChatReference[]
  imageFileIds?: string[]
  fileIds?: (string | undefined)[]
  videoFileId?: string
  onAsked?: () => void
  /** Only for groups, where the assistant answers a message only if it is asked to. */
  asksAssistant?: boolean
}

/** The messages of one conversation with the assistant, and its replies. Used by `useAssistantConversation`. */
export function useChatController(options: ChatControllerOptions) {
  const { sessionId, scene, diaryContext, goalContext, initialCard, scenePrompt, userOnly = false } = options
  const surface = { sessionId, scene, diaryContext, goalContext, initialCard }
  const history = useChatHistory({ ...surface, userOnly })
  const { setMessages } = history
  /**
   * The current turn. `setMessages` is kept with it, so that the reply goes into the right conversation even if the
   * user opens another one meanwhile.
   */
  const turn = useRef({ messageId: '', replyId: '', setMessages })

  const updateMessage = (id: string, patch: Partial<ChatMessage>) =>
    setMessages((messages) => messages.map((message) => (message.id === id ? { ...message, ...patch } : message)))

  const reply = useBotReply({
    sessionId,
    onReplyUpdate: (next) => {
      const { messageId, replyId } = turn.current
      if (next) turn.current.replyId = next.id
      // If the user has deleted the question, a failed reply to it can't be retried.
      const shown = next && wasDeletedWhileSending(messageId) ? { ...next, retryable: false } : next
      turn.current.setMessages((messages) =>
        shown ? putReply(messages, shown) : messages.filter(({ id }) => id !== replyId),
      )
    },
    onCardCreated: (card) =>
      turn.current.setMessages((messages) =>
        appendChatCard(messages, { ...card, createdAt: card.createdAt ?? new Date().toISOString() }),
      ),
    onUserMessageSaved: (saved) => {
      const { messageId, setMessages: show } = turn.current
      if (wasDeletedWhileSending(messageId)) {
        // The user deleted the question before the server had stored it: cancel the reply and delete the stored copy.
        reply.takeBack()
        void removeIfDeletedWhileSending(messageId, () => AiApi.deleteMessage(saved.id))
      } else show((messages) => confirmUserMessage(messages, saved, messageId))
    },
    onAsyncTaskCreated: options.onAsyncTaskCreated,
    onComplexTaskStarted: () => {
      void history.syncMessages()
      notifyBackgroundWorkChanged()
    },
  })

  const uploads = useMediaUpload()
  const [kept] = useState(() => uploadOnce(uploads))
  const [turnSignal, setTurnSignal] = useState(0)

  const contextOf = (content: string, sceneOverride?: string) =>
    buildChatContext({ ...surface, scenePrompt }, content, sceneOverride)

  const sendMessage = async (messageId: string, content: string, sendOptions: ChatSendOptions = {}) => {
    const { card, sceneOverride, onAsked, ...replyOptions } = sendOptions
    const context = contextOf(content, sceneOverride)
    if (userOnly) return { needsRecovery: false }
    turn.current = { messageId, replyId: '', setMessages }
    const key = history.getSessionKey()
    onAsked?.()
    const outcome = await reply.startReply(quoteCardAsText(card, content), context, replyOptions)
    // The user stopped the turn before the server responded. Only the history shows whether the server has the
    // question. If it has, the stored message replaces the local one.
    if (outcome.isUncertain) await history.syncMessages()
    // The request failed, so the text goes back into the composer. But the server may have stored the question: if the
    // history contains it, the composer removes the text again.
    else if (outcome.needsRecovery) void history.syncMessages()
    // Mark the local message as failed. If the history has already replaced it, this changes nothing.
    if (outcome.needsRecovery || outcome.isUncertain)
      updateMessage(messageId, { sending: false, error: true, turnId: outcome.turnId })
    void history.clearCache(key)
    options.onMessageSent?.()
    return wasDeletedWhileSending(messageId) ? { needsRecovery: false } : outcome
  }

  const handleDeleteMessage = async (id: string) => {
    const message = history.messages.find((each) => each.id === id)
    // Use the first, temporary id of the message. Running uploads and requests know only this one.
    const forget = () => markDeletedWhileSending(message ? rowKeyOf(message) : id)
    if (isClientOnlyMessageId(id)) {
      forget()
      await removeOutboxVoice(id)
    } else {
      try {
        await (options.onDeleteMessage ?? AiApi.deleteMessage)(id)
      } catch (failure) {
        appLogger.error('[Chat] Failed to delete message', { messageId: id, error: String(failure) })
        throw failure
      }
      forget()
    }
    setMessages((messages) => forgetQuestion(messages, id))
    history.removeMessages([id])
    void history.clearCache(history.getSessionKey())
  }

  const current = reply.reply
  const whole = current?.isStreaming ? findWholeReply(current, history.messages) : undefined
  const endWithWhole = useEffectEvent(() => reply.endWith(whole))
  useEffect(() => endWithWhole(), [whole?.answer.id, whole?.maxSilenceMs])
  const suggestions = current?.suggestedReplies
  const isFinished = current && !current.error && !current.isStreaming && current.sessionId === sessionId
  return {
    ...history,
    ...uploads,
    ...kept,
    companionReply: current,
    isLoading: reply.isLoading,
    stopReply: reply.abort,
    replySuggestions: isFinished && suggestions?.length ? { replyId: current.id, items: suggestions } : null,

    buildChatContext: contextOf,
    sendMessage,
    handleDeleteMessage,
    addSystemMessage: (message: ChatMessage) => setMessages((messages) => [...messages, message]),
    dismissSystemMessage: (id: string) => setMessages((messages) => messages.filter((message) => message.id !== id)),

    /** The list scrolls to its end whenever this number increases. */
    turnSignal,
    scrollToBottomOnSend: () => setTurnSignal((signal) => signal + 1),
  }
}
