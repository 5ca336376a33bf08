import { ChevronRight } from 'lucide-react'
import type { ComponentType, ReactNode, Ref } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { Surface } from '@/ui/overlays/Surface'

interface DayCardProps {
  icon: ComponentType<{ size?: number; className?: string; 'aria-hidden'?: boolean }>
  title: string
  /** Animates the icon while something is running. */
  isRunning?: boolean
  count?: number
  /** The link of the 「全部」 button. */
  allHref?: string
  ref?: Ref<HTMLDivElement>
  children: ReactNode
}

/** The frame that the day's cards share. */
export const DayCard = ({ icon: Icon, title, isRunning, count = 0, allHref, ref, children }: DayCardProps) => (
  <Surface ref={ref} role="group" aria-label={title} className="rounded-card p-3 text-sm">
    <header className="mb-2.5 flex items-center gap-2">
      <Icon size={18} aria-hidden className={cn('shrink-0 text-primary', isRunning && 'animate-breathe')} />
      <h2 className="font-semibold">{title}</h2>
      {count > 0 && (
        <span className="rounded-full bg-fill px-2 text-xs text-muted-foreground tabular-nums">{count}</span>
      )}
      {allHref && (
        <button
          type="button"
          onClick={() => appRouter.push(allHref)}
          className={`${TOUCH_AREA} ml-auto flex items-center gap-0.5 text-xs text-muted-foreground hover:text-foreground`}
        >
          全部
          <ChevronRight size={14} aria-hidden />
        </button>
      )}
    </header>
    {children}
  </Surface>
)
