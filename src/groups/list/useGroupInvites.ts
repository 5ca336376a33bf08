import { removeFromCache } from '@/localdata/queryCache/removeFromCache'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GroupsApi, type GroupInvite } from '@/services/GroupsApi'
import { notifyGroupsBadgeRefresh } from '@/services/notices/groupsBadge'

export function useGroupInvites() {
  const { data } = useLocalFirstQuery({
    key: ['groups', 'invites'],
    schema: 1,
    policy: { persistent: false },
    fetcher: async () => (await GroupsApi.getPendingInvites()).invites ?? [],
  })
  const answer = async <T>(id: string, request: Promise<T>): Promise<T> => {
    try {
      const answered = await request
      await removeFromCache('groups', [id])
      return answered
    } finally {
      // The badge is also updated after a failure: the response may have been lost, or another device may have answered
      // the invitation first.
      notifyGroupsBadgeRefresh()
    }
  }
  return {
    invites: data ?? [],
    accept: async ({ id, groupName }: GroupInvite) => {
      // Called if the response is lost. If the invitation is gone and the user is in the group, it was accepted.
      const look = async () => {
        if ((await GroupsApi.getPendingInvites()).invites.some((invite) => invite.id === id)) return undefined
        const group = (await GroupsApi.getGroups()).groups.find(({ name }) => name === groupName)
        return group && { joined: true, groupId: group.id }
      }
      return (await answer(id, GroupsApi.acceptInvite(id, look))).groupId
    },
    decline: (id: string) => answer(id, GroupsApi.declineInvite(id)),
  }
}
