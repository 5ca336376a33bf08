import { appLogger } from '@/core/log/appLogger'
import { showTaskEndToast, withoutPendingDiary } from './asyncTaskToasts'
import type { Conversation } from './Conversation'
import { isSttPlaceholderText } from './messages/speechResults'
import { editMessage, regenerateReply } from './send/askAgain'
import { sendAttachmentsAhead, sendComposedMessage } from './send/sendComposedMessage'
import { sendQuickText } from './send/sendQuickText'
import { useReplyTurns } from './send/useReplyTurns'
import { assistantWrote } from './tools/assistantWrites'
import { useAsyncTaskPolling } from './useAsyncTaskPolling'
import { useChatController, type ChatControllerOptions } from './useChatController'
import { useOpeningTurn, type OpeningTurn } from './useOpeningTurn'
import { useVoiceMessages } from './voiceMessages/useVoiceMessages'

interface ConversationOptions extends ChatControllerOptions, OpeningTurn {
  /** The key under which recordings are stored until they are sent. Default: `sessionId`. */
  storageKey?: string
}

/** A conversation with the assistant: the main one, or one about a diary, a goal or another topic (`scene`). */
export function useAssistantConversation(options: ConversationOptions): Conversation {
  const { sessionId, storageKey } = options
  const tasks = useAsyncTaskPolling({
    onTaskDone: (task) => {
      appLogger.info('[AIChat] 后台异步任务完成', { ...task })
      showTaskEndToast(task)
      assistantWrote(task.toolName)
      if (task.toolName === 'create_diary') chat.setMessages((messages) => withoutPendingDiary(messages, task.taskId))
      void chat.refresh('[AIChat] 刷新异步任务结果失败').then(chat.scrollToBottomOnSend)
    },
  })
  const chat = useReplyTurns(
    useChatController({
      ...options,
      onAsyncTaskCreated: (taskId, toolName) => tasks.startPolling({ taskId, toolName }),
    }),
  )
  useOpeningTurn(chat, options)
  const voices = useVoiceMessages({
    chat,
    sendAttachments: (message) => sendAttachmentsAhead(chat, message, sessionId),
    sessionId,
    storageKey,
    enabled: true,
  })

  return {
    key: chat.getSessionKey(),
    messages: chat.messages,
    isInitializing: chat.isInitializing,
    hasMore: chat.hasMore,
    isLoadingMore: chat.isLoadingMore,
    hasMissedOlder: chat.hasMissedOlder,
    loadMore: () => void chat.loadMore(),
    find: chat.loadAround,
    found: chat.found,

    send: (message) => sendComposedMessage(chat, message, sessionId),
    isReplying: chat.isLoading,
    isAwaitingAnswer: chat.isAwaitingAnswer && !chat.isLoading,
    stop: chat.stopReply,
    turnSignal: chat.turnSignal,

    async takeBack(messageIds) {
      for (const id of messageIds) await chat.handleDeleteMessage(id).catch(() => undefined)
      return true
    },
    takesAttachments: true,
    takesDriveItems: true,
    takesSkills: true,
    isUploading: chat.isUploading,
    isCompressing: chat.isCompressing,
    sendVoice: voices.sendAudio,
    uploadVoice: chat.uploadVoiceRecording,
    retryVoice: voices.retryVoice,
    async answerVoiceMessage(id, words) {
      if (!chat.isLoading && !isSttPlaceholderText(words)) await editMessage(chat, id, words)
    },

    editMessage: (id, text) => editMessage(chat, id, text),
    deleteMessage: chat.handleDeleteMessage,
    regenerate: (replyId) => regenerateReply(chat, replyId),
    canQuote: true,
    sendQuickText: (text) => sendQuickText(chat, text, sessionId),
    replySuggestions: chat.replySuggestions,
  }
}
