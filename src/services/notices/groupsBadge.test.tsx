import { act, renderHook } from '@testing-library/react'
import { GroupsApi, type GroupBadge } from '../GroupsApi'
import { notifyGroupsBadgeRefresh, useGroupsBadge } from './groupsBadge'

test('a late response from before the messages were read does not raise the badge again', async () => {
  const badge = (total: number): GroupBadge => ({ unreadCount: total, pendingInviteCount: 0, total })
  const answers: ((badge: GroupBadge) => void)[] = []
  vi.spyOn(GroupsApi, 'getBadge').mockImplementation(() => new Promise((resolve) => answers.push(resolve)))
  const { result } = renderHook(() => useGroupsBadge())
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  notifyGroupsBadgeRefresh()
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  await act(async () => answers[1]!(badge(1)))
  await act(async () => answers[0]!(badge(3)))
  expect(result.current.total).toBe(1)
})
