import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { takeOutOfCopies } from '@/localdata/queryCache/takeOutOfCopies'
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
  const answered = async (id: string) => {
    await takeOutOfCopies('groups', [id])
    recordsChanged('groups')
    notifyGroupsBadgeRefresh()
  }
  return {
    invites: data ?? [],
    accept: async (id: string) => {
      const { groupId } = await GroupsApi.acceptInvite(id)
      await answered(id)
      return groupId
    },
    decline: async (id: string) => {
      await GroupsApi.declineInvite(id)
      await answered(id)
    },
  }
}
