import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { usePathname } from 'wouter/use-browser-location'
import { useStore } from 'zustand'
import { usePageActivity } from '@/core/activity/PageActivity'
import { usePolling } from '@/core/activity/usePolling'
import { useRefreshAfterChanges } from '@/localdata/queryCache/useRefreshAfterChanges'
import { assistantWrote } from '../tools/assistantWrites'
import type { ChatMessage } from '../types'
import { ChatHistory, chatSessionKey } from './ChatHistory'
import { dropSessionCache } from './chatHistoryCache'
import { currentChatUserId } from './currentChatUserId'
import { withoutEarlyFailures } from './historyParts'
import type { PrivacyChange } from './privacyScrub'
import type { ChatSurface } from './sessionGreeting'
import { useAwaitedAnswer, withoutInterruptionError } from './useAwaitedAnswer'

const SINCE_SYNC_INTERVAL_MS = 15_000
const SINCE_SYNC_BUSY_INTERVAL_MS = 5_000

const NONE: readonly ChatMessage[] = []

interface ChatHistoryOptions extends ChatSurface {
  /** For pages that show no conversation: nothing is loaded. */
  userOnly?: boolean
}

const isBusy = ({ type, card }: ChatMessage): boolean =>
  type === 'card' && card?.type === 'agent_progress' && ['queued', 'claimed', 'running'].includes(String(card.status))

/** Loads the conversation of a chat view, first from the device and then from the server, and keeps it up to date. */
export function useChatHistory({ userOnly = false, ...surface }: ChatHistoryOptions) {
  const key = chatSessionKey(surface)
  const [history, setHistory] = useState(() => new ChatHistory(surface))
  // React renders again at once, so the messages of the previous conversation are never shown here.
  if (history.key !== key) setHistory(new ChatHistory(surface))

  const { scene, diaryContext, goalContext } = surface
  const open = useEffectEvent(() => history.open(surface))
  const isWaiting = (scene === 'diary' && !diaryContext?.id) || (scene === 'goal' && !goalContext?.id)
  useEffect(() => {
    if (userOnly) history.openEmpty()
    else if (!isWaiting) {
      void open()
      return () => history.close()
    }
  }, [history, userOnly, isWaiting])

  const { canWork } = usePageActivity()
  const wasAway = useRef(false)
  useEffect(() => {
    if (canWork && wasAway.current) void history.sync()
    wasAway.current = !canWork
  }, [history, canWork])

  const state = useStore(history.store)
  const isAwaitingAnswer = useAwaitedAnswer(userOnly ? NONE : state.messages)
  const { found, messages: newest, hasMore } = state
  const messages = useMemo(() => {
    const reached = withoutEarlyFailures(newest, hasMore)
    const end = isAwaitingAnswer ? withoutInterruptionError(reached) : reached
    return found ? [...found.messages, ...end] : end
  }, [isAwaitingAnswer, found, newest, hasMore])
  const isOnHome = usePathname() === '/'
  // Chats on other pages poll only while they wait for a reply. Without polling, the reply would never appear there.
  const isSyncing = !userOnly && (isOnHome || isAwaitingAnswer) && !state.isInitializing
  usePolling({
    enabled: isSyncing,
    intervalMs: isAwaitingAnswer || state.messages.some(isBusy) ? SINCE_SYNC_BUSY_INTERVAL_MS : SINCE_SYNC_INTERVAL_MS,
    onPoll: async () => {
      // Another device may have changed the records of these cards. A record or list beside the chat follows, too.
      for (const { type } of await history.sync()) assistantWrote(type)
    },
  })

  const onTaskEvent = useEffectEvent(() => {
    if (isSyncing) void history.sync()
  })
  const onNews = useEffectEvent(() => {
    if (!userOnly && canWork) void history.catchUp()
  })
  // The server has updated the cards of the changed records.
  useRefreshAfterChanges({ active: !userOnly, onRefresh: history.catchUp })
  const onCallSaved = useEffectEvent(() => {
    if (!userOnly) void history.refresh('[AIChat] 刷新通话记录失败')
  })
  const onPrivacyChange = useEffectEvent((event: Event) =>
    history.applyPrivacyChange((event as CustomEvent<PrivacyChange>).detail),
  )
  const onMessagesDeleted = useEffectEvent((event: Event) => {
    history.removeMessages((event as CustomEvent<{ ids: string[] }>).detail.ids)
    void history.refreshCopies()
  })
  useEffect(() => {
    const listeners = [
      ['agent-task-started', () => onTaskEvent()],
      ['agent-task-canceled', () => onTaskEvent()],
      ['chat-question-arrived', () => onNews()],
      ['chat-call-record-saved', () => onCallSaved()],
      ['privacy:vault-changed', (event: Event) => onPrivacyChange(event)],
      ['messages-deleted', (event: Event) => onMessagesDeleted(event)],
    ] as const
    listeners.forEach(([name, listener]) => window.addEventListener(name, listener))
    return () => listeners.forEach(([name, listener]) => window.removeEventListener(name, listener))
  }, [])

  return {
    ...state,
    messages,
    hasMore: (found ?? state).hasMore,
    found: found && {
      lastId: found.messages.at(-1)!.id,
      isLoadingNewer: state.isLoadingNewer,
      loadNewer: () => void history.loadNewer(),
      leave: history.leaveFound,
    },
    isAwaitingAnswer,
    setMessages: history.setMessages,
    removeMessages: history.removeMessages,
    loadMore: history.loadMore,
    loadAround: history.loadAround,
    refresh: history.refresh,
    syncMessages: history.catchUp,
    getSessionKey: () => history.key,
    clearCache: (sessionKey: string) =>
      sessionKey === history.key ? history.refreshCopies() : dropSessionCache(currentChatUserId(), sessionKey),
  }
}
