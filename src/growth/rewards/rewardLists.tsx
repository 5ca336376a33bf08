import { Check, ChevronDown, CircleStar } from 'lucide-react'
import { useState } from 'react'
import { formatDateKey } from '@/core/text/dateTexts'
import type { RewardItem, RewardRedemption } from '@/services/SystemApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { LazyImage } from '@/ui/page/LazyImage'
import { ListGroup } from '@/ui/page/ListGroup'

/** The reward's picture, or its emoji if there is none. */
export const RewardFace = ({ item, className }: { item: RewardItem; className?: string }) => {
  const look = cn('grid size-11 shrink-0 place-items-center rounded-full bg-fill text-2xl', className)
  return item.imageUrl ? (
    <LazyImage src={item.imageUrl} alt="" className={cn(look, 'object-cover')} />
  ) : (
    <span aria-hidden className={look}>
      {item.icon}
    </span>
  )
}

const ROW = 'flex items-center gap-3 px-4 py-3 text-left text-sm tabular-nums not-first:border-t'

interface ActiveRewardListProps {
  items: readonly RewardItem[]
  balance: number
  currency: string
  onEdit: (item: RewardItem) => void
  onRedeem: (item: RewardItem) => void
}

export const ActiveRewardList = ({ items, balance, currency, onEdit, onRedeem }: ActiveRewardListProps) => (
  <ListGroup>
    {items.map((item) => (
      <div key={item.id} className={cn(ROW, 'flex-wrap justify-end gap-y-1')}>
        <button
          type="button"
          onClick={() => onEdit(item)}
          className="flex min-w-0 grow basis-44 items-center gap-3 text-left"
        >
          <RewardFace item={item} />
          <span className="min-w-0">
            <span className="flex flex-wrap items-baseline gap-x-2">
              <span className="max-w-full truncate text-base font-semibold tablet:text-sm">{item.title}</span>
              {item.repeatable && item.redeemedCount > 0 && (
                <span className="text-xs text-muted-foreground">已兑换 {item.redeemedCount} 次</span>
              )}
            </span>
            {item.description && (
              <span className="block truncate text-xs text-muted-foreground">{item.description}</span>
            )}
            <span className="flex items-center gap-1 text-xs wrap-anywhere">
              <CircleStar className="size-3.5 text-primary" aria-hidden />
              {item.cost} {currency}
            </span>
          </span>
        </button>
        {balance >= item.cost ? (
          <Button
            size="sm"
            variant="outline"
            aria-label={`兑换${item.title}`}
            className="min-w-17 border-primary-line bg-primary-soft"
            onClick={() => onRedeem(item)}
          >
            兑换
          </Button>
        ) : (
          <Button size="sm" variant="ghost" disabled className="min-w-17 px-1 font-normal">
            还差 {item.cost - balance}
          </Button>
        )}
      </div>
    ))}
  </ListGroup>
)

export const AchievedRewardList = ({ items, onEdit }: Pick<ActiveRewardListProps, 'items' | 'onEdit'>) => (
  <ListGroup heading="已达成">
    {items.map((item) => (
      <button key={item.id} type="button" onClick={() => onEdit(item)} className={cn(ROW, 'w-full hover:bg-fill')}>
        <RewardFace item={item} className="grayscale-60" />
        <span className="min-w-0 grow text-muted-foreground">
          <span className="block truncate text-base line-through tablet:text-sm">{item.title}</span>
          {item.lastRedeemedAt && <span className="text-xs">{formatDateKey(item.lastRedeemedAt)} 达成</span>}
        </span>
        <Check className="size-5 shrink-0 text-success" aria-hidden />
      </button>
    ))}
  </ListGroup>
)

export function RedemptionRecords({ redemptions }: { redemptions: readonly RewardRedemption[] }) {
  const [isOpen, setOpen] = useState(false)
  return (
    <ListGroup>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="flex min-h-row w-full items-center justify-between px-4 text-left text-sm hover:bg-fill"
      >
        兑换记录（{redemptions.length}）
        <ChevronDown className={cn('size-4 text-muted-foreground', isOpen && 'rotate-180')} aria-hidden />
      </button>
      {isOpen &&
        redemptions.map(({ id, icon, title, cost, createdAt }) => (
          <div key={id} className={ROW}>
            <span aria-hidden>{icon}</span>
            <span className="min-w-0 grow truncate">{title}</span>
            <span className="shrink-0 text-xs text-muted-foreground">{formatDateKey(createdAt)}</span>
            <span className="shrink-0">-{cost}</span>
          </div>
        ))}
    </ListGroup>
  )
}
