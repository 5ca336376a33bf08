import { chatCardStoreKey, useChatCardStore } from '@/chat/engine/cards/store'
import { hasChatTokens, parseChatTokenSegments } from '@/chat/engine/messages/chatTokens'
import type { ChatMessage } from '@/chat/engine/types'
import { describeCard } from './describeCard'

const joinLines = (parts: readonly (string | undefined)[]): string => parts.filter(Boolean).join('\n')

/** Returns everything that a reply shows as text, including descriptions of the cards in it. */
export function readAloudText({ type, content = '', card, noticeCard, noticeGoals, goal }: ChatMessage): string {
  if (type === 'card') return joinLines([content, card && describeCard(card)])
  if (type !== 'text' && type !== 'bot') return ''
  const words = hasChatTokens(content) ? joinLines(parseChatTokenSegments(content).map(segmentText)) : content
  if (type === 'bot') return words
  const goals = Array.isArray(noticeGoals) && noticeGoals.length ? (noticeGoals as { title?: string }[]) : [goal]
  const titles = goals.map((each) => each?.title).filter(Boolean)
  return joinLines([words, noticeCard && describeCard(noticeCard), titles.length ? `目标：${titles.join('、')}` : ''])
}

function segmentText(segment: ReturnType<typeof parseChatTokenSegments>[number]): string {
  if (segment.type === 'text') return segment.content
  const card = segment.type === 'card' && cardOf(segment.cardType, segment.cardKey)
  return card ? describeCard(card) : ''
}

const cardOf = (type: string, key: string) => useChatCardStore.getState().cards[chatCardStoreKey(type, key)]
