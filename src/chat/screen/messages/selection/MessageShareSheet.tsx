import { ShareDestinationSheet, type ShareDestinationSheetProps } from '@/media/share/ShareDestinationSheet'
import { GroupsApi } from '@/services/GroupsApi'
import { PublicSharesApi } from '@/services/PublicSharesApi'

interface MessageShareSheetProps extends Pick<
  ShareDestinationSheetProps,
  'open' | 'onOpenChange' | 'title' | 'onShared' | 'onShareExternal' | 'externalHint' | 'layerClassName'
> {
  /** Without `messageIds`, the whole conversation is shared. */
  sessionId?: string
  messageIds?: readonly string[]
}

/** Shares messages, or a whole conversation: with a group, by a public link, or out of the app. */
export function MessageShareSheet({ sessionId, messageIds = [], ...sheet }: MessageShareSheetProps) {
  const count = messageIds.length
  const share = { sessionId, ...(count && { messageIds: [...messageIds] }) }
  return (
    <ShareDestinationSheet
      {...sheet}
      description={describeShare(count, sessionId)}
      {...((sessionId || count > 0) && {
        onShareToGroup: (groupId: string) => GroupsApi.shareConversation(groupId, share),
        onCreatePublicLink: async (clientId: string) => {
          const link = await PublicSharesApi.create({ ...share, clientId })
          return { ...link, url: new URL(link.url, window.location.origin).href }
        },
        onRevokePublicLink: PublicSharesApi.revoke,
      })}
    />
  )
}

function describeShare(count: number, sessionId?: string): string | undefined {
  if (count > 1) return `已选中 ${count} 条内容`
  if (count === 1) return '分享当前这条消息'
  return sessionId && '分享该会话的对话记录'
}
