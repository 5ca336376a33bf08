import { act, renderHook, waitFor } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { TrackingApi, type AssistantNotifications } from '../TrackingApi'
import { markNotificationsRead, useUnreadNotifications } from './unreadNotifications'

/** Pending requests, which the test answers itself. */
type Held<T> = { resolve: (value: T) => void; reject: (failure: Error) => void }[]
const held = <T,>(requests: Held<T>) => new Promise<T>((resolve, reject) => requests.push({ resolve, reject }))

const counted = (...keys: string[]) => ({
  unreadCount: keys.length,
  items: keys.map((key) => ({ key, kind: 'notice', id: key })),
})

test('the badge decreases at once, and no older response increases it again', async () => {
  appLogger.enableConsoleLog = false
  const loads: Held<AssistantNotifications<unknown>> = []
  const marks: Held<unknown> = []
  vi.spyOn(TrackingApi, 'getUnreadNotifications').mockImplementation(() => held(loads) as never)
  vi.spyOn(TrackingApi, 'markNotificationSeen').mockImplementation(() => held(marks) as never)
  const { result } = renderHook(() => useUnreadNotifications({ enabled: true, userId: 'ann' }))
  await waitFor(() => expect(loads).toHaveLength(1))
  await act(async () => loads[0]!.resolve(counted('notice:1', 'notice:2')))
  expect(result.current.unreadCount).toBe(2)

  // The list is being loaded when the first notice is marked as read.
  act(() => result.current.refresh())
  await waitFor(() => expect(loads).toHaveLength(2))
  act(() => void markNotificationsRead('ann', ['notice:1']))
  expect(result.current.unreadCount).toBe(1)
  await act(async () => loads[1]!.resolve(counted('notice:1', 'notice:2')))
  expect(result.current.unreadCount).toBe(1)
  expect(loads).toHaveLength(2)

  await act(async () => marks[0]!.resolve(null))
  await act(async () => loads[2]!.resolve(counted('notice:2')))
  expect(result.current.unreadCount).toBe(1)

  // A notice counts as unread again if marking it has failed.
  let failed: string[] | undefined
  act(() => void markNotificationsRead('ann', ['notice:2', '', 'notice:2']).then((keys) => (failed = keys)))
  expect(result.current.unreadCount).toBe(0)
  await act(async () => marks[1]!.reject(new Error('503')))
  expect(failed).toEqual(['notice:2'])
  await act(async () => loads[3]!.resolve(counted('notice:2')))
  expect(result.current.unreadCount).toBe(1)
})
