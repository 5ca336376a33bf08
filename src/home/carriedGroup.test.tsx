import { act, renderHook } from '@testing-library/react'
import { useGroupChatContextStore } from '@/chat/engine/history/groupChatContext'
import { useCarriedGroup } from './GroupChatCarryOverBanner'

afterEach(() => void vi.useRealTimers())

test('messages of a group are sent along for half an hour, or until the user stops that', async () => {
  vi.useFakeTimers()
  const pass = (minutes: number) => act(() => vi.advanceTimersByTimeAsync(minutes * 60_000 + 5))
  const store = useGroupChatContextStore.getState()
  const { result } = renderHook(useCarriedGroup)
  act(() => store.setGroupChatContext('g', '周末爬山'))
  await pass(29)
  expect(result.current).toBe('周末爬山')
  await pass(1)
  expect(result.current).toBeUndefined()
  act(() => store.setGroupChatContext('g', '周末爬山'))
  await pass(1)
  expect(result.current).toBe('周末爬山')
  act(() => store.clearGroupChatContext())
  await pass(0)
  expect(result.current).toBeUndefined()
})
