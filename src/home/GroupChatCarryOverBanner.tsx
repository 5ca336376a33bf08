import { Sparkles } from 'lucide-react'
import { useEffect, useState } from 'react'
import { recentGroupChatContext, useGroupChatContextStore } from '@/chat/engine/history/groupChatContext'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { PageContainer } from '@/ui/page/PageContainer'

const TTL_MS = 1_800_000

/**
 * The name of the group from which the user has come. For half an hour, its recent messages are sent along with
 * questions to the assistant.
 */
export function useCarriedGroup(): string | undefined {
  const updatedAt = useGroupChatContextStore((store) => store.updatedAt)
  const [group, setGroup] = useState(() => recentGroupChatContext())
  useEffect(() => {
    const look = () => setGroup(recentGroupChatContext())
    const left = updatedAt + TTL_MS - Date.now()
    const timers = [setTimeout(look), setTimeout(look, Math.max(0, left + 1))]
    return () => timers.forEach(clearTimeout)
  }, [updatedAt])
  return group?.groupName
}

export const GroupChatCarryOverBanner = ({ groupName }: { groupName: string }) => (
  <PageContainer maxWidth="desktop" className="shrink-0 border-b border-border">
    <div role="status" className="flex min-h-touch items-center gap-2 text-sm text-muted-foreground">
      <Sparkles size={16} aria-hidden className="shrink-0 text-primary" />
      <p className="min-w-0 grow truncate">已带入「{groupName}」最近的聊天，可直接问管家</p>
      <button
        type="button"
        className={`${TOUCH_AREA} shrink-0 text-foreground`}
        onClick={() => useGroupChatContextStore.getState().clearGroupChatContext()}
      >
        不再带入
      </button>
    </div>
  </PageContainer>
)
