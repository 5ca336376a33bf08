import { useState } from 'react'
import { toast } from 'sonner'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appRouter } from '@/core/navigation/appRouter'
import { messageOf } from '@/core/text/messageOf'
import { GroupsApi, type GroupChanges, type GroupMember, type GroupShareSnapshot } from '@/services/GroupsApi'
import { useBusy } from '@/ui/form/useBusy'
import { forgetGroup } from '../data/useGroupDetail'

/** Actions that can't be undone and need a confirmation. */
export type GroupRoomConfirm = { type: 'dissolve' } | { type: 'leave' } | { type: 'remove'; member: GroupMember }

type GroupSheetName = 'members' | 'invite' | 'settings'

interface ActionsOptions {
  groupId: string
  userId: string
  refreshDetail: () => Promise<void>
}

export type GroupRoomActions = ReturnType<typeof useGroupRoomActions>

/** What the user can do in a group besides sending messages, and which sheet or dialog is open. */
export function useGroupRoomActions({ groupId, userId, refreshDetail }: ActionsOptions) {
  const [sheet, setSheet] = useState<GroupSheetName>()
  const [share, setShare] = useState<GroupShareSnapshot>()
  const [confirm, setConfirm] = useState<GroupRoomConfirm>()
  const { isBusy: isConfirming, run } = useBusy()

  const isOnView = useIsOnView()
  const leaveFor = async (leave: Promise<unknown>, told: string) => {
    await leave
    toast.success(told)
    if (isOnView.current) appRouter.replace('/groups')
    await forgetGroup(groupId)
  }
  const doConfirmed = async () => {
    if (!confirm) return undefined
    if (confirm.type === 'dissolve') return leaveFor(GroupsApi.dissolveGroup(groupId), '群组已解散')
    if (confirm.type === 'leave') return leaveFor(GroupsApi.removeMember(groupId, userId), '已退出群聊')
    await GroupsApi.removeMember(groupId, confirm.member.userId)
    toast.success('成员已移除')
    setConfirm(undefined)
    return refreshDetail()
  }
  const runWithToast = async (work: Promise<unknown>, failed: string, done?: string) => {
    try {
      await work
      if (done) toast.success(done)
    } catch (failure) {
      toast.error(messageOf(failure, failed))
    }
  }

  return {
    sheet,
    open: setSheet,
    closeSheet: () => setSheet(undefined),
    share,
    openShare: setShare,
    closeShare: () => setShare(undefined),
    confirm,
    ask: (question: GroupRoomConfirm) => {
      if (question.type === 'dissolve') setSheet(undefined)
      setConfirm(question)
    },
    cancel: () => setConfirm(undefined),
    isConfirming,
    handleConfirm: () => run(doConfirmed, '操作失败'),
    saveSettings: async (changes: GroupChanges) => {
      await GroupsApi.updateGroup(groupId, changes)
      await refreshDetail()
    },
    refreshDetail,
    /** The message stays in the list until the server has told all members' devices to remove it. */
    deleteMessage: (id: string) => runWithToast(GroupsApi.deleteMessage(groupId, id), '删除失败'),
    recallMessage: (recall: () => Promise<unknown>) => runWithToast(recall(), '撤回失败', '已撤回'),
  }
}
