import { ChevronRight, Plus, QrCode, Target, UserPlus } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { Link } from 'wouter'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { useToday } from '@/core/activity/useToday'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { formatRelativeDayShort } from '@/core/text/dateTexts'
import { refreshThisTab } from '@/localdata/queryCache/recordsChanged'
import { useGroups } from '@/services/groupList'
import type { GroupSummary } from '@/services/GroupsApi'
import { useGroupsBadge } from '@/services/notices/groupsBadge'
import { VelmorineGroup } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { Avatar } from '@/ui/page/Avatar'
import { CountBadge } from '@/ui/page/CountBadge'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { Skeleton } from '@/ui/page/Skeleton'
import { ActionMenuSheet } from '@/ui/sheets/ActionMenuSheet'
import { CreateGroupSheet } from './CreateGroupSheet'
import { GroupInviteList } from './GroupInviteList'
import { GroupJoinSheet } from './GroupJoinSheet'
import { groupRoomHref } from './groupLinks'

/** All groups of the user, and their pending invitations. */
export function GroupListPage() {
  const [opened, setOpened] = useState<'create' | 'join'>()
  const groups = useGroups()
  useReloadOnBadgeChange()
  const goBack = () => navigateBack(appRouter)
  const isOnView = useIsOnView()
  /** Opens the group that the user has just created or joined, unless they have left this page in the meantime. */
  const openRoom = (groupId: string) => {
    if (isOnView.current) appRouter.push(groupRoomHref(groupId))
  }
  return (
    <ActionMenuSheet
      sheetTitle="新建 / 加入群组"
      items={[
        { id: 'create', icon: <UserPlus />, label: '新建群组', onSelect: () => setOpened('create') },
        { id: 'join', icon: <QrCode />, label: '加入群组', onSelect: () => setOpened('join') },
      ]}
      renderTrigger={(openMenu) => {
        const add = (
          <HeaderIconButton ariaLabel="新建 / 加入群组" onClick={openMenu}>
            <Plus />
          </HeaderIconButton>
        )
        return (
          <PageLayout fullHeight header={<PageHeader title="群组" onBack={goBack} actions={add} />}>
            <PageContainer maxWidth="desktop" className="flex grow flex-col gap-3 pt-2 pb-8">
              <GroupInviteList onAccepted={openRoom} />
              <ListStates
                query={groups}
                failed="群组加载失败"
                loading={<GroupsLoading />}
                empty={
                  <EmptyState
                    icon={VelmorineGroup}
                    title="还没有群组"
                    hint="点右上角「+」新建或加入一个群组"
                    className="my-auto"
                  />
                }
              >
                {(items) => (
                  <ul>
                    {items.map((group) => (
                      <GroupRow key={group.id} group={group} />
                    ))}
                  </ul>
                )}
              </ListStates>
            </PageContainer>
            {opened === 'create' && <CreateGroupSheet onClose={() => setOpened(undefined)} onCreated={openRoom} />}
            {opened === 'join' && <GroupJoinSheet onClose={() => setOpened(undefined)} onJoined={openRoom} />}
          </PageLayout>
        )
      }}
    />
  )
}

/** Reloads the list when messages or invitations arrive while it is open. */
function useReloadOnBadgeChange(): void {
  const { unreadCount, pendingInviteCount } = useGroupsBadge()
  const counts = `${unreadCount} ${pendingInviteCount}`
  const loaded = useRef(counts)
  useEffect(() => {
    if (loaded.current !== counts) refreshThisTab('groups')
    loaded.current = counts
  }, [counts])
}

const GroupsLoading = () => (
  <div role="status">
    {['w-2/5', 'w-3/5', 'w-1/2'].map((width) => (
      <div key={width} className="flex items-center gap-3">
        <Skeleton className="size-12 shrink-0 rounded-full" />
        <div className="grid min-h-18 grow content-center gap-2 border-b border-border">
          <Skeleton className={`h-4 ${width}`} />
          <Skeleton className="h-3 w-4/5" />
        </div>
      </div>
    ))}
    <p className="pt-4 text-center text-xs text-muted-foreground">正在加载群组...</p>
  </div>
)

function GroupRow({ group }: { group: GroupSummary }) {
  const { id, name, avatar, goalTitle, lastMessagePreview, lastMessageAt, memberCount = 0, unreadCount = 0 } = group
  const today = useToday()
  return (
    <li className="group/row">
      <Link href={groupRoomHref(id)} className="-mx-2 flex items-center gap-3 rounded-control px-2 hover:bg-fill">
        <Avatar size="lg" name={name} src={avatar} fallback="群" className="bg-fill-hover text-foreground" />
        <span className="flex min-w-0 grow items-center gap-3 border-b border-border py-3 group-last/row:border-transparent">
          <span className="min-w-0 grow">
            {/* If there is no space for the goal beside the name, it wraps into a second line, which is hidden. */}
            <span className="flex max-h-6.5 flex-wrap items-center gap-x-2 overflow-hidden">
              <b className="max-w-full min-w-0 shrink-0 truncate font-semibold">{name}</b>
              {goalTitle && (
                <span className="flex max-w-max min-w-0 grow basis-14 items-center gap-0.5 rounded-[5px] bg-primary-soft px-1.5 text-2xs leading-4.5 text-muted-foreground">
                  <Target size={12} aria-hidden className="shrink-0 text-primary" />
                  <span className="truncate">{goalTitle}</span>
                </span>
              )}
            </span>
            <span className="mt-0.5 block truncate text-sm text-muted-foreground">
              {lastMessagePreview || `${memberCount} 位成员，打个招呼吧`}
            </span>
          </span>
          <span className="flex min-h-11 shrink-0 flex-col items-end justify-between text-xs text-muted-foreground">
            <time className="tabular-nums">{lastMessageAt && formatRelativeDayShort(lastMessageAt, today)}</time>
            {unreadCount > 0 ? <CountBadge count={unreadCount} /> : <ChevronRight size={18} aria-hidden />}
          </span>
        </span>
      </Link>
    </li>
  )
}
