import { useState } from 'react'
import { toast } from 'sonner'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { useGroups } from '@/services/groupList'
import type { GroupSummary } from '@/services/GroupsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineGroup } from '@/ui/icons/brandIcons'
import { Avatar } from '@/ui/page/Avatar'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Spinner } from '@/ui/page/Spinner'

interface ShareGroupPickerProps {
  onShare: (groupId: string) => Promise<unknown>
  onShared?: () => void
  onClose: () => void
}

/** Sends what is shared into one of the user's groups. */
export function ShareGroupPicker({ onShare, onShared, onClose }: ShareGroupPickerProps) {
  const { data: groups, error, refresh } = useGroups()
  const isOnline = useOnlineStatus()
  const [chosenId, setChosenId] = useState<string>()
  const { isBusy: isSharing, run } = useBusy()

  const share = async () => {
    const work = async () => {
      await onShare(chosenId!)
      toast.success(`已分享到「${groups?.find(({ id }) => id === chosenId)?.name || '群聊'}」`)
      onShared?.()
    }
    // If the user has closed this sheet meanwhile, `run` returns false. `onClose` isn't called then, because it could
    // close a sheet that was opened later.
    if (await run(work, '分享失败，请稍后重试')) onClose()
  }

  // If the groups could not be loaded, the user must not read that there are none.
  if (!groups && (error || !isOnline))
    return <LoadFailed message="加载群组失败，可能是网络不太稳" onRetry={() => void refresh({ force: true })} />
  if (!groups)
    return (
      <p role="status" className="flex items-center justify-center gap-2 px-5 py-10 text-sm text-muted-foreground">
        <Spinner />
        正在加载群组...
      </p>
    )
  if (!groups.length)
    return (
      <EmptyState
        icon={VelmorineGroup}
        title="还没有群组，先创建一个吧"
        action={
          <Button
            onClick={() => {
              onClose()
              appRouter.push('/groups')
            }}
          >
            创建群组
          </Button>
        }
      />
    )
  return (
    <>
      <div
        inert={isSharing}
        role="radiogroup"
        aria-label="选择群组"
        className="grid min-h-0 grow content-start gap-2 overflow-y-auto px-5"
      >
        {groups.map((group) => (
          <GroupOption
            key={group.id}
            group={group}
            isChosen={group.id === chosenId}
            onChoose={() => setChosenId(group.id)}
          />
        ))}
      </div>
      <footer className="flex shrink-0 gap-3 px-5 pt-3">
        <Button variant="secondary" disabled={isSharing} onClick={onClose} className="flex-1">
          取消
        </Button>
        <Button disabled={!chosenId} busy={isSharing} onClick={() => void share()} className="flex-2">
          {isSharing ? '分享中...' : '确认分享'}
        </Button>
      </footer>
    </>
  )
}

interface GroupOptionProps {
  group: GroupSummary
  isChosen: boolean
  onChoose: () => void
}

const GroupOption = ({ group, isChosen, onChoose }: GroupOptionProps) => (
  <button
    type="button"
    role="radio"
    aria-checked={isChosen}
    onClick={onChoose}
    className={cn(
      'ui-control flex min-h-17 w-full items-center gap-3 rounded-card border px-3.5 py-3 text-left',
      isChosen ? 'border-primary-line bg-primary-soft' : 'border-transparent bg-fill hover:bg-fill-hover',
    )}
  >
    <Avatar name={group.name} src={group.avatar} fallback="群" className="bg-fill-hover text-foreground" />
    <span className="min-w-0 flex-1">
      <span className="block truncate font-semibold tablet:text-sm">{group.name}</span>
      <span className="mt-0.5 block truncate text-xs text-muted-foreground">
        {[`${group.memberCount ?? 0} 位成员`, group.goalTitle].filter(Boolean).join(' · ')}
      </span>
    </span>
    <span
      aria-hidden
      className={cn(
        'grid size-5 shrink-0 place-items-center rounded-full border-[1.5px]',
        isChosen ? 'border-primary' : 'border-input',
      )}
    >
      {isChosen && <span className="size-2.5 rounded-full bg-primary" />}
    </span>
  </button>
)
