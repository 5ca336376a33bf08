import { ChevronRight } from 'lucide-react'
import type { ComponentType, ReactNode, Ref } from 'react'
import { cn } from '@/ui/cn'
import { Button, type ButtonProps } from '@/ui/form/Button'
import { TOUCH_AREA } from '@/ui/form/touchArea'

/** Stacks the head, the body and the actions of a card. */
export const CARD_STACK = 'grid grid-cols-1 gap-2.5'
/** A dividing line between the parts of a card. */
export const CARD_RULE = 'border-t border-border pt-2.5'

interface CardHeadProps {
  icon: ReactNode
  title: ReactNode
  /** Shown beside the title, for example a status badge. */
  mark?: ReactNode
  /** Small text below the title. */
  line?: ReactNode
  end?: ReactNode
}

export const CardHead = ({ icon, title, mark, line, end }: CardHeadProps) => (
  <header className={cn('flex min-w-0 items-center', line ? 'gap-2.5' : 'gap-2')}>
    {icon}
    <div className="min-w-0 flex-1">
      <h3 className="flex items-center gap-1.5 font-semibold">
        <span className="truncate">{title}</span>
        {mark}
      </h3>
      {line && <p className="text-xs text-muted-foreground tabular-nums">{line}</p>}
    </div>
    {end}
  </header>
)

/** Buttons side by side, equally wide as long as their labels fit. Put "no" on the left and "yes" on the right. */
export const CardActions = ({ ref, children }: { ref?: Ref<HTMLDivElement>; children: ReactNode }) => (
  <div
    ref={ref}
    className="grid auto-cols-[minmax(max-content,1fr)] grid-flow-col gap-2 tablet:auto-cols-[minmax(max-content,8.5rem)] tablet:justify-start"
  >
    {children}
  </div>
)

type CardButtonProps = ButtonProps & { icon?: ComponentType<{ size?: number; 'aria-hidden'?: boolean }> }

export const CardButton = ({ icon: Icon, children, className, ...rest }: CardButtonProps) => (
  <Button
    variant="secondary"
    size="sm"
    className={cn(rest.variant === 'outline' && 'font-normal text-muted-foreground', className)}
    {...rest}
  >
    {Icon && !rest.busy && <Icon size={16} aria-hidden />}
    {children}
  </Button>
)

/** For cards with only one button. */
export const CardStep = ({ children, ...rest }: CardButtonProps) => (
  <CardActions>
    <CardButton {...rest}>{children}</CardButton>
  </CardActions>
)

/** A link to the record of the card. */
export const CardLink = ({ onClick, children }: { onClick: () => void; children: ReactNode }) => (
  <button
    type="button"
    onClick={onClick}
    className={cn(
      TOUCH_AREA,
      'flex items-center gap-1 justify-self-start text-xs text-muted-foreground hover:text-foreground',
    )}
  >
    {children}
    <ChevronRight size={14} aria-hidden />
  </button>
)
