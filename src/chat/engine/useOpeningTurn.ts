import { useEffect, useEffectEvent, useRef } from 'react'
import { appLogger } from '@/core/log/appLogger'
import type { ChatCardData } from './cards/types'
import type { ChatSurface } from './history/sessionGreeting'
import { appendNewChatMessages } from './messages/mergeChatMessages'
import { isGreetingId } from './messages/messageIds'
import { outgoingMessage } from './messages/outgoingMessage'
import type { ChatMessage } from './types'
import type { useChatController } from './useChatController'

export interface OpeningTurn {
  /** Sent by itself as soon as the conversation is there, once for each text. */
  initialMessage?: string
  /** Goes to the assistant ahead of it and is not shown. */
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

/** Begins a conversation with what it was opened with. */
export function useOpeningTurn(
  chat: OpenedChat,
  opening: OpeningTurn & Pick<ChatSurface, 'scene' | 'initialCard'>,
): void {
  const { initialMessage, initialCard } = opening
  const { isInitializing, hasMissedFirstPage, isLoading } = chat
  const sentMessage = useRef<string>(undefined)
  const hasCard = useRef(false)

  const say = (text: string, asked: string, card?: ChatCardData) => {
    const own: ChatMessage = { ...outgoingMessage(`user-temp-${Date.now()}`), type: 'text', content: text }
    chat.setMessages((messages) => appendNewChatMessages(messages, [own]))
    chat.scrollToBottomOnSend()
    void chat.sendMessage(own.id, asked, card && { card })
  }

  const sendInitialMessage = useEffectEvent((text: string) => {
    sentMessage.current = text
    const { scene, systemPrompt } = opening
    appLogger.info('[AIChat] Sending initial message', { scene, length: text.length })
    say(text, systemPrompt ? `${systemPrompt}\n\n---\n\n${text}` : text)
  })
  useEffect(() => {
    if (!initialMessage?.trim() || isInitializing || isLoading || sentMessage.current === initialMessage) return
    // In the next turn: an effect that React only tries out is over by then.
    const timer = setTimeout(() => sendInitialMessage(initialMessage))
    return () => clearTimeout(timer)
  }, [initialMessage, isInitializing, isLoading])

  const showCard = useEffectEvent((card: ChatCardData) => {
    hasCard.current = true
    const { messages } = chat
    const isUntouched = messages.every(({ id, role }) => role === 'system' || isGreetingId(id))
    const now = new Date()
    if (!messages.some(({ role, type }) => role === 'system' && type === 'card'))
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
    if (isUntouched && line) say(line, line, card)
  })
  useEffect(() => {
    // While its history can't be read, a long conversation looks untouched.
    if (!initialCard || isInitializing || hasMissedFirstPage || hasCard.current) return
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
