import { act, render, screen } from '@testing-library/react'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { goalRepository, toLocalGoal, type ServerGoal } from '@/localdata/repositories/goalRepository'
import { GoalChatCard } from './GoalChatCard'

test('a goal that stays visible past midnight shows one day less', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 23, 59, 50) })
  const card = { type: 'goal', id: 'g1', title: '读完十本书', targetDate: '2026-03-08' } as ChatCardProps['card']
  render(<GoalChatCard card={card} inChat />)
  const left = () => screen.getByText(/天剩余/).textContent
  expect(left()).toBe('4天剩余')
  act(() => void vi.advanceTimersByTime(20_000))
  expect(left()).toBe('3天剩余')
  vi.useRealTimers()
})

test('a goal that was completed with an open key result is shown as completed', () => {
  const goal = {
    id: 'g1',
    title: '读完十本书',
    progress: 50,
    daysLeft: 21,
    isActive: false,
    completedDate: '2026-03-08',
  }
  render(<GoalChatCard card={{ type: 'goal', ...goal } as ChatCardProps['card']} inChat />)
  expect(screen.getByText('已于 2026-03-08 完成')).toBeDefined()
  expect(screen.queryByText(/天剩余/)).toBeNull()
})

test('a key result that was ticked offline counts in the progress', async () => {
  localStorage.setItem('userId', 'me')
  const keyResults = [{ id: 'k1', text: '每周两次', completed: false }]
  const goal = { id: 'g1', title: '跑步', keyResults, createdAt: '2026-03-08', updatedAt: '2026-03-08' }
  await goalRepository.importFromServer([toLocalGoal(goal as unknown as ServerGoal, 'me')])
  await goalRepository.updateKeyResult('g1', 'k1', { completed: true })
  render(<GoalChatCard card={{ type: 'goal', ...goal, progress: 0 } as unknown as ChatCardProps['card']} inChat />)
  await screen.findByText('100%')
})
