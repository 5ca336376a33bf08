import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { VelmorineDiary } from '@/ui/icons/brandIcons'
import { Skeleton } from '@/ui/page/Skeleton'
import { Spinner } from '@/ui/page/Spinner'

/** The placeholder card that the chat shows while the assistant writes a diary. */
export const DiaryPendingCard = ({ card, inChat }: ChatCardProps) => (
  <div data-task-id={card.taskId}>
    <MessageCardShell inChat={inChat}>
      <header className="flex items-center gap-2.5">
        <IconTile icon={VelmorineDiary} />
        <div className="min-w-0">
          <p className="font-semibold">正在整理今天的日记</p>
          <p className="text-xs text-muted-foreground">管家正在回顾随记并撰写整理，完成后自动展示</p>
        </div>
      </header>
      <div className="mt-3 grid gap-2">
        {['w-1/3', 'w-full', 'w-4/5', 'w-3/5'].map((width) => (
          <Skeleton key={width} className={`h-3.5 ${width}`} />
        ))}
      </div>
      <p
        role="status"
        className="mt-3 flex items-center justify-center gap-2 rounded-inner border border-dashed border-border py-2.5 text-xs text-muted-foreground"
      >
        <Spinner />
        日记整理中…
      </p>
    </MessageCardShell>
  </div>
)
