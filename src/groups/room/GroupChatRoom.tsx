import { useSearch } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { Button } from '@/ui/form/Button'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { FULL_HEIGHT, PageRoot } from '@/ui/page/PageRoot'
import { Spinner } from '@/ui/page/Spinner'
import { useGroupDetail } from '../data/useGroupDetail'
import { GroupChatRoomView } from './GroupChatRoomView'
import { useGroupChatRoom } from './useGroupChatRoom'

const toGroups = () => appRouter.replace('/groups')

/** The room of a group: "/group-chat?groupId=…", optionally with the `messageId` of a search result. */
export function GroupChatRoom() {
  const query = new URLSearchParams(useSearch())
  const groupId = query.get('groupId') ?? ''
  const focusId = query.get('messageId') ?? undefined
  const userId = useAuth().user?.id
  if (!groupId) return <EmptyRoom text="缺少群组参数" action="去群组页" />
  if (!userId) return <EmptyRoom />
  return <Room key={[userId, groupId, focusId].join()} groupId={groupId} userId={userId} focusId={focusId} />
}

interface RoomProps {
  groupId: string
  userId: string
  focusId?: string
}

function Room(props: RoomProps) {
  const group = useGroupDetail(props.groupId)
  // Opens the room before the group's details are loaded, so that the messages don't wait for them.
  const open = useGroupChatRoom({ ...props, isOpen: !group.isGone, onGroupUpdated: group.refreshDetail })
  if (group.isGone) return <EmptyRoom text="群组不存在或已解散" action="返回群组" />
  if (group.detail)
    return <GroupChatRoomView {...props} {...open} detail={group.detail} refreshDetail={group.refreshDetail} />
  return <EmptyRoom onRetry={group.isLoading ? undefined : () => void group.refreshDetail()} />
}

interface EmptyRoomProps {
  text?: string
  /** Label of a button that opens the list of groups. */
  action?: string
  onRetry?: () => void
}

/** Shown instead of the room while the group is loading or if it can't be shown. The header has a back button. */
function EmptyRoom({ text, action, onRetry }: EmptyRoomProps) {
  const goBack = () => navigateBack(appRouter)
  return (
    <PageRoot className={FULL_HEIGHT}>
      <MobilePageHeader sticky title="群聊" onBack={goBack} />
      <DesktopPageHeader sticky title="群聊" titleAlign="start" onBack={goBack} backAriaLabel="返回群组" />
      <div className="grid grow place-content-center justify-items-center gap-4 p-6 text-center">
        {text && <p>{text}</p>}
        {action && (
          <Button variant="secondary" size="sm" onClick={toGroups}>
            {action}
          </Button>
        )}
        {!text && !onRetry && <Spinner className="text-muted-foreground" />}
        {onRetry && (
          <ContentUnavailable failed="群组加载失败" offline="联网后打开过这个群，断网也能查看" onRetry={onRetry} />
        )}
      </div>
    </PageRoot>
  )
}
