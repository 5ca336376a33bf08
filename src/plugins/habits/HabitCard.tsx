import { CARD_STACK, CardHead, CardStep } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { appRouter } from '@/core/navigation/appRouter'
import { actionSegmentHref } from '@/core/pages/actionHub'
import type { Habit } from '@/services/HabitsApi'
import { VelmorineHabit } from '@/ui/icons/brandIcons'
import { StatusBadge } from '@/ui/page/StatusBadge'

/** A chat card for a habit that the assistant has created. */
export function HabitCard({ card, inChat }: ChatCardProps<Habit>) {
  const { id, name, icon, frequencyType, weeklyTarget } = card
  const isDeleted = card.deleted === true
  return (
    <MessageCardShell inChat={inChat} className={CARD_STACK}>
      <CardHead
        icon={
          icon ? (
            <span aria-hidden className="grid size-10 shrink-0 place-items-center rounded-inner bg-fill text-xl">
              {icon}
            </span>
          ) : (
            <IconTile icon={VelmorineHabit} />
          )
        }
        title={isDeleted ? '习惯已删除' : name}
        mark={<StatusBadge>{frequencyType === 'weekly' ? `每周 ${weeklyTarget} 次` : '每天'}</StatusBadge>}
        line={isDeleted ? '这个习惯已被删除' : '打卡卡片已建好，点下方按钮开始打卡'}
      />
      <CardStep
        disabled={isDeleted}
        onClick={() => appRouter.push(`${actionSegmentHref('habits')}&habitId=${encodeURIComponent(id)}`)}
      >
        去打卡
      </CardStep>
    </MessageCardShell>
  )
}
