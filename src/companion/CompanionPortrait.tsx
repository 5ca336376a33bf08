import { cn } from '@/ui/cn'
import { CompanionFigure } from './CompanionFigure'
import type { CompanionId } from './companions'

/** Head and shoulders in a circle, for choosing one and for small places. */
export const CompanionPortrait = ({ id, className }: { id: CompanionId; className?: string }) => (
  <span data-companion={id} className={cn('companion-moon inline-block size-14 shrink-0 overflow-hidden', className)}>
    <CompanionFigure id={id} viewBox="38 14 164 164" className="size-full" />
  </span>
)
