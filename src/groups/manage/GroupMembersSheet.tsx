import { UserMinus } from 'lucide-react'
import type { GroupMember, GroupRole } from '@/services/GroupsApi'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { Avatar } from '@/ui/page/Avatar'
import type { GroupRoomConfirm } from './useGroupRoomActions'

interface GroupMembersSheetProps {
  members: readonly GroupMember[]
  userId: string
  onAsk: (question: GroupRoomConfirm) => void
  onClose: () => void
}

const memberRoleLabel = (role: GroupRole): string => (role === 'owner' ? '群主' : '成员')

export function GroupMembersSheet({ members, userId, onAsk, onClose }: GroupMembersSheetProps) {
  const isOwner = members.find((member) => member.userId === userId)?.role === 'owner'
  return (
    <BottomSheet
      open
      hasCloseButton={false}
      className="max-h-[85dvh]"
      contentClassName="flex flex-col gap-4"
      onClose={onClose}
      title={`群成员（${members.length}）`}
      footer={
        isOwner ? (
          <p className="grow py-2 text-center text-xs text-muted-foreground">群主可在「群设置」中解散群组</p>
        ) : (
          <Button variant="outline" className="grow text-destructive" onClick={() => onAsk({ type: 'leave' })}>
            退出群聊
          </Button>
        )
      }
    >
      <ul className="divide-y divide-border">
        {members.map((member) => (
          <li key={member.userId} className="flex min-h-row items-center gap-3 py-2">
            <Avatar size="sm" name={member.name} src={member.avatar} className="bg-fill-hover text-foreground" />
            <div className="min-w-0 grow">
              <p className="flex items-center gap-2">
                <span className="truncate">
                  {member.name}
                  {member.userId === userId && '（我）'}
                </span>
                {member.role === 'owner' && (
                  // Hidden from screen readers, because the line below says the same.
                  <span aria-hidden className="shrink-0 rounded-full bg-fill px-2 text-xs leading-5">
                    群主
                  </span>
                )}
              </p>
              <p className="text-xs text-muted-foreground">{memberRoleLabel(member.role)}</p>
            </div>
            {isOwner && member.role !== 'owner' && (
              <Button
                variant="ghost"
                size="icon-sm"
                aria-label="移除成员"
                title={`移除${member.name}`}
                onClick={() => onAsk({ type: 'remove', member })}
                className="-mr-2"
              >
                <UserMinus size={20} aria-hidden className="text-muted-foreground" />
              </Button>
            )}
          </li>
        ))}
      </ul>
    </BottomSheet>
  )
}
