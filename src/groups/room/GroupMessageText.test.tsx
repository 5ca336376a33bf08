import { render, screen } from '@testing-library/react'
import { registerChatCard } from '@/chat/cards/ChatCard'
import { MessageContent } from '@/chat/cards/content/MessageContent'
import { chatCardStoreKey, useChatCardStore } from '@/chat/engine/cards/store'
import { groupMessageToChatMessage } from './groupMessageToChatMessage'

test('the text of another member is shown unchanged, and its marks do not show cards of the reader', () => {
  registerChatCard('goal', ({ card }) => String(card.title))
  const card = { type: 'goal', id: 'g1', title: '只有我知道的目标' } as const
  useChatCardStore.setState({ cards: { [chatCardStoreKey('goal', 'g1')]: card } })
  const message = groupMessageToChatMessage(
    {
      id: '1',
      role: 'user',
      type: 'text',
      content: '✅ 票买好了 [[两张]] [[card:goal:g1]]',
      createdAt: '2026-01-01T00:00:00Z',
    },
    false,
  )
  render(<MessageContent message={message} groupChat />)
  screen.getByText('✅ 票买好了 [[两张]] [[card:goal:g1]]')
  expect(screen.queryByText('只有我知道的目标')).toBeNull()
})
