import { MessageCircle } from 'lucide-react'
import { useRef } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { chatHref } from '@/core/navigation/chatLinks'
import { useUnreadGreeting } from '@/services/notices/unreadGreetings'
import { useKeepClearOffset } from '@/ui/overlays/useKeepClearOffset'
import { HEADER_ICON_BUTTON_CLASS } from '@/ui/page/HeaderIconButton'

const LABEL = '和管家聊聊这个目标'

/**
 * Opens the chat about a goal. In wide windows, this button is in the header. A floating button would cover the buttons
 * at the right end of the sections.
 */
export function GoalChatButton({
  goalId,
  className = HEADER_ICON_BUTTON_CLASS,
}: {
  goalId: string
  className?: string
}) {
  const { hasUnread, markAsRead } = useUnreadGreeting()
  return (
    <button
      type="button"
      aria-label={hasUnread ? `${LABEL}，有新消息` : LABEL}
      title={LABEL}
      onClick={() => {
        markAsRead()
        appRouter.push(chatHref({ sessionId: `goal:${goalId}` }))
      }}
      className={className}
    >
      <MessageCircle aria-hidden />
      {hasUnread && <span className="absolute top-0.5 right-0.5 size-2.5 rounded-full bg-badge" />}
    </button>
  )
}

/** The button that opens the chat on phones, floating in the lower right corner. */
export function FloatingGoalChatButton({ goalId }: { goalId: string }) {
  const place = useRef<HTMLDivElement>(null)
  const rise = useKeepClearOffset(place)
  return (
    <div
      ref={place}
      style={{ transform: `translateY(${-rise}px)` }}
      className="fixed right-gutter bottom-[calc(var(--safe-area-bottom)+0.75rem)] z-float transition-transform duration-base"
    >
      <GoalChatButton
        goalId={goalId}
        className="ui-control ui-pressable relative grid size-13 place-items-center rounded-full border border-border bg-popover text-primary shadow-raised [&_svg]:size-6"
      />
    </div>
  )
}
