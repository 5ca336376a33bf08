import { Ellipsis, LogOut, MessageCircle, Settings, Trash2, UserPlus, Users } from 'lucide-react'
import { useGroupChatContextStore } from '@/chat/engine/history/groupChatContext'
import { appRouter } from '@/core/navigation/appRouter'
import type { GroupRecord } from '@/services/GroupsApi'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/ui/menus/DropdownMenu'
import { HEADER_ICON_BUTTON_CLASS } from '@/ui/page/HeaderIconButton'
import type { GroupRoomActions } from '../manage/useGroupRoomActions'

interface GroupMoreMenuProps {
  group: GroupRecord
  actions: GroupRoomActions
}

export function GroupMoreMenu({ group, actions: { open, ask } }: GroupMoreMenuProps) {
  const isOwner = group.myRole === 'owner'
  const talkAlone = () => {
    useGroupChatContextStore.getState().setGroupChatContext(group.id, group.name)
    appRouter.push('/')
  }
  return (
    <DropdownMenu>
      <DropdownMenuTrigger aria-label="更多" className={HEADER_ICON_BUTTON_CLASS}>
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onSelect={talkAlone}>
          <MessageCircle aria-hidden />
          和管家单独聊
        </DropdownMenuItem>
        <DropdownMenuItem onSelect={() => open('members')}>
          <Users aria-hidden />
          群成员
        </DropdownMenuItem>
        <DropdownMenuItem onSelect={() => open('invite')}>
          <UserPlus aria-hidden />
          邀请成员
        </DropdownMenuItem>
        {isOwner && (
          <DropdownMenuItem onSelect={() => open('settings')}>
            <Settings aria-hidden />
            群设置
          </DropdownMenuItem>
        )}
        <DropdownMenuSeparator />
        <DropdownMenuItem
          variant="destructive"
          onSelect={() => ask(isOwner ? { type: 'dissolve' } : { type: 'leave' })}
        >
          {isOwner ? <Trash2 aria-hidden /> : <LogOut aria-hidden />}
          {isOwner ? '解散群组' : '退出群聊'}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
