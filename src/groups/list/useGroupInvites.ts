import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GroupsApi } from '@/services/GroupsApi'
import { notifyGroupsBadgeRefresh } from '@/services/notices/groupsBadge'

/** Invitations that wait for an answer. */
export function useGroupInvites() {
  const { data } = useLocalFirstQuery({
    key: ['groups', 'invites'],
    schema: 1,
    policy: { ttlMs: 0, persistent: false },
    fetcher: async () => (await GroupsApi.getPendingInvites()).invites ?? [],
  })
  // Also after a failure: perhaps only the answer was lost, or another device was first.
  const answer = <T>(request: Promise<T>): Promise<T> => request.finally(notifyGroupsBadgeRefresh)
  return {
    invites: data ?? [],
    accept: async (id: string) => (await answer(GroupsApi.acceptInvite(id))).groupId,
    decline: (id: string) => answer(GroupsApi.declineInvite(id)),
  }
}
