/*
 * Draws one bill as a chat card. The record's type sets the arrow, the colours and the sign
 * together, so they can't contradict each other. The day text is made from the record's date and
 * the current day, and the optional texts go to `FinanceDetails`, which may render nothing. A
 * click hands the bill's id to `openBill`.
 */
import { ArrowDownRight, ArrowUpRight, ChevronRight, MapPin } from 'lucide-react'
import { CARD_STACK } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { useToday } from '@/core/activity/useToday'
import { dayName } from '@/core/text/calendarDays'
import { cn } from '@/ui/cn'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { openBill } from './bills/openBill'
import { FinanceCategoryIcon } from './FinanceCategoryIcon'
import { formatSignedYuan } from './formatYuan'

/**
 * The shape of a card's data, not the `FinanceRecord` of `financeApi`. The type is called
 * `financeType` here and `type` there, which is why the card builds a new object for
 * `formatSignedYuan`.
 */
interface FinanceRecord {
  id: string
  amount: number
  financeType: 'income' | 'expense'
  category: string
  subCategory?: string
  description?: string
  /** Starts with the day as YYYY-MM-DD. */
  date?: string
  /**
   * Shown as it is. A time inside `date` is cut off, so '2026-03-11T08:00' with the time '12:26'
   * shows 12:26.
   */
  time?: string
  location?: string
}

export function FinanceCard({ card, inChat, className }: ChatCardProps<FinanceRecord> & { className?: string }) {
  const today = useToday()
  // `date` falls back to an empty text because `slice` would throw on undefined. An empty day or
  // time is filtered out below, together with its dot.
  const { id, amount, financeType, category, date = '', time, ...more } = card
  // Any type other than 'income' is drawn as an expense. The sign comes from the type as well: the
  // amount is made positive first, so an expense of 48.5 or -48.5 shows −¥48.50.
  const isIncome = financeType === 'income'
  const Arrow = isIncome ? ArrowUpRight : ArrowDownRight
  const tone = isIncome ? 'text-success' : 'text-destructive'
  return (
    <MessageCardShell inChat={inChat} className={cn(CARD_STACK, className)} onClick={() => openBill(id)}>
      <div className="flex flex-wrap items-center gap-x-2.5">
        <span
          className={cn(
            'grid size-10 shrink-0 place-items-center rounded-full',
            tone,
            isIncome ? 'bg-success-soft' : 'bg-destructive-soft',
          )}
        >
          <FinanceCategoryIcon name={category} size={19} />
        </span>
        {/* With a large font size the amount wraps to its own line. */}
        <div className="min-w-0 flex-[1_1_6.5rem]">
          <h3 className="truncate font-semibold">{category}</h3>
          <p className="text-xs text-muted-foreground tabular-nums">
            {[dayName(date.slice(0, 10), today), time].filter(Boolean).join(' · ')}
          </p>
        </div>
        <span className="ml-auto flex shrink-0 items-center gap-2.5">
          <b className={cn('flex items-center gap-0.5 text-base font-semibold tabular-nums', tone)}>
            <Arrow size={16} aria-hidden />
            {formatSignedYuan({ type: financeType, amount: Math.abs(amount) })}
          </b>
          {inChat && <ChevronRight size={16} className="text-muted-foreground" aria-hidden />}
        </span>
      </div>
      <FinanceDetails {...more} />
    </MessageCardShell>
  )
}

function FinanceDetails({
  subCategory,
  description,
  location,
}: Pick<FinanceRecord, 'subCategory' | 'description' | 'location'>) {
  // Without this check, a bill that has none of the three texts would still get an empty
  // paragraph.
  if (!subCategory && !description && !location) return null
  return (
    <p className="flex items-center gap-2 text-xs text-muted-foreground">
      {subCategory && <StatusBadge>{subCategory}</StatusBadge>}
      {description && <span className="truncate">{description}</span>}
      {location && (
        <span className="flex min-w-0 items-center gap-1">
          <MapPin size={14} className="shrink-0" aria-hidden />
          <span className="truncate">{location}</span>
        </span>
      )}
    </p>
  )
}
