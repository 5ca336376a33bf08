import { toast } from 'sonner'
import type { GroupInvite } from '@/services/GroupsApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { Surface } from '@/ui/overlays/Surface'
import { Avatar } from '@/ui/page/Avatar'
import { useGroupInvites } from './useGroupInvites'

/** The user's pending invitations to groups. Renders nothing if there are none. */
export function GroupInviteList({ onAccepted }: { onAccepted: (groupId: string) => void }) {
  const { invites, accept, decline } = useGroupInvites()
  if (!invites.length) return null
  return (
    <section className="grid gap-2">
      <h2 className="px-1 text-xs text-muted-foreground">群组邀请</h2>
      {invites.map((invite) => (
        <InviteCard
          key={invite.id}
          invite={invite}
          onAccept={async () => {
            const groupId = await accept(invite)
            toast.success('已加入群聊')
            onAccepted(groupId)
          }}
          onDecline={() => decline(invite.id)}
        />
      ))}
    </section>
  )
}

interface InviteCardProps {
  invite: GroupInvite
  onAccept: () => Promise<void>
  onDecline: () => Promise<unknown>
}

function InviteCard({ invite, onAccept, onDecline }: InviteCardProps) {
  const { groupName, groupAvatar, inviterName, memberCount, goalTitle } = invite
  const { isBusy, run } = useBusy()
  return (
    <Surface className="grid grid-cols-1 gap-3 rounded-card p-4 tablet:flex tablet:items-center">
      <div className="flex min-w-0 grow items-center gap-3">
        <Avatar name={groupName} src={groupAvatar} fallback="群" className="bg-fill-hover text-foreground" />
        <div className="min-w-0">
          <p className="wrap-anywhere">
            {inviterName} 邀请你加入「{groupName}」
          </p>
          <p className="truncate text-xs text-muted-foreground">
            {memberCount} 位成员{goalTitle && ` · ${goalTitle}`}
          </p>
        </div>
      </div>
      <div className="grid shrink-0 grid-cols-2 gap-2">
        <Button
          variant="secondary"
          size="sm"
          disabled={isBusy}
          onClick={() => void run(onDecline, '操作失败，请稍后重试')}
        >
          忽略
        </Button>
        <Button
          variant="secondary"
          size="sm"
          disabled={isBusy}
          onClick={() => void run(onAccept, '接受邀请失败，请稍后重试')}
          className="border border-primary-line bg-primary-soft hover:bg-primary-soft"
        >
          接受邀请
        </Button>
      </div>
    </Surface>
  )
}
