/*
 * Shows a recommended exercise in the chat, with its title, description and length, and a button
 * that opens the mindfulness page. The exercise and its duration travel in the address, where the
 * page reads them as `type` and `duration`.
 */
import { Clock } from 'lucide-react'
import { CARD_STACK, CardHead, CardStep } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { appRouter } from '@/core/navigation/appRouter'
import { VelmorineCalm } from '@/ui/icons/brandIcons'

interface Practice {
  exerciseId: string
  title: string
  /**
   * Shown in rounded minutes but passed on in exact seconds: 450 appears as 8 minutes, while the
   * address keeps `duration=450`.
   */
  durationSeconds: number
  description?: string
}

/** A chat card with an exercise that the assistant recommends. */
export function MeditationCard({ card, inChat }: ChatCardProps<Practice>) {
  // The id is encoded for the address below, since a character such as "&" in it would otherwise
  // cut the parameter short.
  const { exerciseId, title, durationSeconds, description } = card
  return (
    <MessageCardShell inChat={inChat} className={CARD_STACK}>
      <CardHead
        icon={<IconTile icon={VelmorineCalm} />}
        title={title}
        line={description}
        end={
          <span className="flex shrink-0 items-center gap-1 text-xs text-muted-foreground tabular-nums">
            <Clock size={14} aria-hidden />
            {Math.round(durationSeconds / 60)} 分钟
          </span>
        }
      />
      <CardStep
        onClick={() =>
          appRouter.push(`/mindfulness?type=${encodeURIComponent(exerciseId)}&duration=${durationSeconds}`)
        }
      >
        开始练习
      </CardStep>
    </MessageCardShell>
  )
}
