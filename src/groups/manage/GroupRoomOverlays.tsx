import type { GroupDetail } from '@/services/GroupsApi'
import { GroupConfirmDialog } from './GroupConfirmDialog'
import { GroupInviteSheet } from './GroupInviteSheet'
import { GroupMembersSheet } from './GroupMembersSheet'
import { GroupSettingsSheet } from './GroupSettingsSheet'
import { GroupShareSnapshotSheet } from './GroupShareSnapshotSheet'
import type { GroupRoomActions } from './useGroupRoomActions'

interface GroupRoomOverlaysProps {
  detail: GroupDetail
  userId: string
  actions: GroupRoomActions
}

/** All sheets and dialogs of a room. */
export function GroupRoomOverlays({ detail: { group, members }, userId, actions }: GroupRoomOverlaysProps) {
  const { sheet, closeSheet, share, confirm } = actions
  return (
    <>
      {sheet === 'members' && (
        <GroupMembersSheet members={members} userId={userId} onAsk={actions.ask} onClose={closeSheet} />
      )}
      {sheet === 'invite' && (
        <GroupInviteSheet group={group} refreshDetail={actions.refreshDetail} onClose={closeSheet} />
      )}
      {sheet === 'settings' && (
        <GroupSettingsSheet
          group={group}
          onSave={actions.saveSettings}
          onDissolve={() => actions.ask({ type: 'dissolve' })}
          onClose={closeSheet}
        />
      )}
      {share && <GroupShareSnapshotSheet share={share} onClose={actions.closeShare} />}
      {confirm && (
        <GroupConfirmDialog
          question={confirm}
          isConfirming={actions.isConfirming}
          onConfirm={() => void actions.handleConfirm()}
          onClose={actions.cancel}
        />
      )}
    </>
  )
}
