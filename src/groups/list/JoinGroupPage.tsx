import { Target, Users, type LucideIcon } from 'lucide-react'
import { useSearch } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { isNotFound } from '@/core/http/ApiError'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GroupsApi, type GroupInvitePreview } from '@/services/GroupsApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { CachedContentNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { Surface } from '@/ui/overlays/Surface'
import { Avatar } from '@/ui/page/Avatar'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { groupRoomHref } from './groupLinks'
import { joinGroup } from './joinGroup'

/** The page that an invitation link opens: "/groups/join?code=…". */
export function JoinGroupPage() {
  const code = new URLSearchParams(useSearch()).get('code') ?? ''
  const { isAuthenticated } = useAuth()
  const goBack = () => navigateBack(appRouter)
  return (
    <PageLayout fullHeight header={<PageHeader title="加入群组" onBack={goBack} />}>
      <PageContainer className="flex grow flex-col pt-2 pb-8 tablet:pt-[7vh]">
        {code ? (
          isAuthenticated && <Invitation key={code} code={code} />
        ) : (
          <Missing text="缺少邀请码" action="去群组页" />
        )}
      </PageContainer>
    </PageLayout>
  )
}

function Invitation({ code }: { code: string }) {
  const isOnline = useOnlineStatus()
  const { data, error, isInitialLoading } = useLocalFirstQuery({
    key: ['group', 'invite', { code }],
    schema: 1,
    fetcher: () => GroupsApi.previewInvite(code),
  })
  // If the code was reset, the cached invitation must not be shown.
  if (data && !isNotFound(error)) return <InvitationCard code={code} preview={data} isOnline={isOnline} />
  if (isInitialLoading)
    return (
      <p role="status" className="m-auto flex items-center gap-2 text-sm text-muted-foreground">
        <Spinner />
        正在读取邀请...
      </p>
    )
  if (isOnline) return <Missing text="邀请链接无效或群组已解散" action="返回群组" />
  return (
    <div className="m-auto">
      <OfflineEmptyState
        title="暂无离线内容"
        description="当前离线，这个群邀请还没有缓存；联网后打开过一次，断网也能查看"
      />
      <p className="text-center text-xs text-muted-foreground">加入群聊需要联网</p>
    </div>
  )
}

const Missing = ({ text, action }: { text: string; action: string }) => (
  <div className="m-auto grid justify-items-center gap-4 text-center">
    <p>{text}</p>
    <Button variant="secondary" size="sm" onClick={() => appRouter.replace('/groups')}>
      {action}
    </Button>
  </div>
)

interface InvitationCardProps {
  code: string
  preview: GroupInvitePreview
  isOnline: boolean
}

function InvitationCard({ code, preview, isOnline }: InvitationCardProps) {
  const { id, name, avatar, ownerName, description, memberCount, goalTitle, inviteEnabled, alreadyMember } = preview
  const { isBusy, run } = useBusy()
  const enter = (groupId: string) => appRouter.replace(groupRoomHref(groupId))
  const join = async () => {
    let groupId = ''
    const hasWorked = await run(async () => {
      groupId = await joinGroup(code)
    }, '加入失败，请稍后重试')
    if (hasWorked) enter(groupId)
  }
  return (
    <Surface className="mx-auto grid w-full max-w-104 justify-items-center gap-5 rounded-card px-6 pt-8 pb-6 text-center tablet:px-8 tablet:pt-10 tablet:pb-8">
      {!isOnline && <CachedContentNotice description="当前离线，显示的是缓存的群邀请信息" />}
      <Avatar
        size="lg"
        name={name}
        src={avatar}
        fallback="群"
        className="size-16 bg-fill-hover text-2xl text-foreground"
      />
      <div>
        <h2 className="text-xl font-semibold wrap-anywhere">{name}</h2>
        <p className="text-sm text-muted-foreground">{ownerName} 邀请你加入</p>
      </div>
      {description && <p className="wrap-anywhere whitespace-pre-line">{description}</p>}
      <p className="flex max-w-full flex-wrap justify-center gap-2">
        <Fact icon={Users} text={`${memberCount} 位成员`} />
        {goalTitle && <Fact icon={Target} text={goalTitle} />}
      </p>
      <p className="w-full border-t border-border pt-4 text-xs text-balance wrap-anywhere break-keep text-muted-foreground">
        加入后，群内共享的内容只对成员可见；小汐只读取群内分享的信息，不会读取你的私人日记和目标。
      </p>
      {!inviteEnabled && !alreadyMember ? (
        <p className="text-sm text-destructive">群主已关闭邀请</p>
      ) : alreadyMember ? (
        <Button className="w-full" onClick={() => enter(id)}>
          进入群聊
        </Button>
      ) : (
        <Button className="w-full" disabled={!isOnline} busy={isBusy} onClick={() => void join()}>
          {isOnline ? '加入群聊' : '加入群聊需要联网'}
        </Button>
      )}
      {!isOnline && !alreadyMember && inviteEnabled && (
        <p className="-mt-3 text-xs text-muted-foreground">联网后回到本页即可加入</p>
      )}
    </Surface>
  )
}

const Fact = ({ icon: Icon, text }: { icon: LucideIcon; text: string }) => (
  <span className="flex min-w-0 items-center gap-1.5 rounded-full bg-fill px-3 text-xs leading-6.5">
    <Icon size={14} aria-hidden className="shrink-0 text-muted-foreground" />
    <span className="truncate">{text}</span>
  </span>
)
