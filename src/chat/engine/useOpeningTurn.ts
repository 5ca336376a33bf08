import { useEffect, useEffectEvent, useRef } from 'react'
import { appLogger } from '@/core/log/appLogger'
import type { ChatCardData } from './cards/types'
import type { ChatSurface } from './history/sessionGreeting'
import { cardIdentityKey } from './messages/cardKeys'
import { appendNewChatMessages } from './messages/mergeChatMessages'
import { isGreetingId } from './messages/messageIds'
import { outgoingMessage } from './messages/outgoingMessage'
import type { ChatMessage } from './types'
import type { useChatController } from './useChatController'

export interface OpeningTurn {
  /** Sent automatically as soon as the conversation is loaded, once for each text. */
  initialMessage?: string
  /** Put before `initialMessage` in the request. The user doesn't see it. */
  systemPrompt?: string
}

type OpenedChat = Pick<
  ReturnType<typeof useChatController>,
  | 'messages'
  | 'setMessages'
  | 'sendMessage'
  | 'isInitializing'
  | 'hasMissedFirstPage'
  | 'isLoading'
  | 'scrollToBottomOnSend'
>

/** Sends the message and shows the card with which a conversation was opened. */
export function useOpeningTurn(
  chat: OpenedChat,
  opening: OpeningTurn & Pick<ChatSurface, 'scene' | 'initialCard'>,
): void {
  const { initialMessage, initialCard } = opening
  const { isInitializing, hasMissedFirstPage, isLoading } = chat
  const sentMessage = useRef<string>(undefined)
  const hasCard = useRef(false)

  const sendText = (text: string, asked: string, card?: ChatCardData) => {
    const own: ChatMessage = { ...outgoingMessage(`user-temp-${Date.now()}`), type: 'text', content: text }
    chat.setMessages((messages) => appendNewChatMessages(messages, [own]))
    chat.scrollToBottomOnSend()
    void chat.sendMessage(own.id, asked, card && { card })
  }

  const sendInitialMessage = useEffectEvent((text: string) => {
    sentMessage.current = text
    const { scene, systemPrompt } = opening
    appLogger.info('[AIChat] Sending initial message', { scene, length: text.length })
    sendText(text, systemPrompt ? `${systemPrompt}\n\n---\n\n${text}` : text)
  })
  useEffect(() => {
    if (!initialMessage?.trim() || isInitializing || isLoading || sentMessage.current === initialMessage) return
    // React's strict mode runs an effect twice. The timer lets the first run be cancelled before anything is sent.
    const timer = setTimeout(() => sendInitialMessage(initialMessage))
    return () => clearTimeout(timer)
  }, [initialMessage, isInitializing, isLoading])

  const showCard = useEffectEvent((card: ChatCardData) => {
    const { messages } = chat
    const shown = messages.find(
      (each) => each.role === 'system' && cardIdentityKey(each.card) === cardIdentityKey(card),
    )
    // The record first comes from the cache. The server's response may show that it has changed since.
    if (shown && JSON.stringify(shown.card) !== JSON.stringify(card))
      chat.setMessages((current) => current.map((each) => (each.id === shown.id ? { ...each, card } : each)))
    if (hasCard.current || card.deleted) return
    hasCard.current = true
    const isUntouched = messages.every(({ id, role }) => role === 'system' || isGreetingId(id))
    const now = new Date()
    if (!shown)
      chat.setMessages((current) => [
        ...current,
        {
          ...outgoingMessage(`system-card-${now.getTime()}`),
          role: 'system',
          type: 'card',
          content: '',
          card,
          sending: false,
        },
      ])
    const line = shareLine(card)
    if (isUntouched && line) sendText(line, line, card)
  })
  useEffect(() => {
    // If the history could not be loaded, a long conversation would look like a new one, and the card would be sent
    // again.
    if (!initialCard || isInitializing || hasMissedFirstPage) return
    const timer = setTimeout(() => showCard(initialCard))
    return () => clearTimeout(timer)
  }, [initialCard, isInitializing, hasMissedFirstPage])
}

function shareLine({ type, content, title, category, amount }: ChatCardData): string {
  const text = (content as string | undefined) ?? ''
  switch (type) {
    case 'diary':
      return `分享了一篇日记：${text.slice(0, 100)}${text.length > 100 ? '...' : ''}`
    case 'goal':
      return `分享了一个目标：${title as string}`
    case 'finance':
      return `分享了一笔记账：${category as string} ${amount as number}元`
    default:
      return ''
  }
}
