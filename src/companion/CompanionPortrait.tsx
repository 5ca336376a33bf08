import { cn } from '@/ui/cn'
import { CompanionFigure } from './CompanionFigure'
import type { CompanionId } from './companions'

/** The head and shoulders of a companion in a circle. */
export const CompanionPortrait = ({ id, className }: { id: CompanionId; className?: string }) => (
  <span data-companion={id} className={cn('companion-moon inline-block size-14 shrink-0 overflow-hidden', className)}>
    <CompanionFigure id={id} viewBox="38 14 164 164" className="size-full" />
  </span>
)
