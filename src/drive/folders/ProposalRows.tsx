import { ChevronDown, ChevronUp } from 'lucide-react'
import { useState } from 'react'
import { CARD_RULE } from '@/chat/cards/CardParts'
import { cn } from '@/ui/cn'

const SHOWN = 5

interface ProposalRowsProps {
  title: string
  rows: readonly { name: string; place?: string }[]
}

/** One kind of change in a proposal, with the files or folders that it concerns. */
export function ProposalRows({ title, rows }: ProposalRowsProps) {
  const [isOpen, setOpen] = useState(false)
  if (!rows.length) return null
  const Chevron = isOpen ? ChevronUp : ChevronDown
  return (
    <section className={CARD_RULE}>
      <h4 className="flex justify-between text-xs text-muted-foreground tabular-nums">
        {title}
        <span>{rows.length}</span>
      </h4>
      <ul className={cn('mt-1 grid gap-1.5', isOpen && 'max-h-64 overflow-y-auto')}>
        {rows.slice(0, isOpen ? undefined : SHOWN).map(({ name, place }, at) => (
          <li key={at} className={cn('grid items-baseline gap-2', place && 'grid-cols-[minmax(0,2fr)_minmax(0,3fr)]')}>
            <span className="truncate">{name}</span>
            {place && <span className="text-xs text-muted-foreground">{place}</span>}
          </li>
        ))}
      </ul>
      {rows.length > SHOWN && (
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
          className="relative mt-1.5 flex items-center gap-1 text-xs text-primary after:absolute after:-inset-x-2 after:-inset-y-3"
        >
          {isOpen ? '收起' : `展开全部 ${rows.length} 项`}
          <Chevron size={14} aria-hidden />
        </button>
      )}
    </section>
  )
}
