import { toast } from 'sonner'
import { GroupsApi } from '@/services/GroupsApi'
import { notifyGroupsBadgeRefresh } from '@/services/notices/groupsBadge'

/** Returns the id of the group, even if the user was already a member. */
export async function joinGroup(code: string): Promise<string> {
  const { joined, groupId } = await GroupsApi.joinGroup(code)
  toast.success(joined ? '已加入群聊' : '你已在这个群里')
  notifyGroupsBadgeRefresh()
  return groupId
}
