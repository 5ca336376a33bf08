import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'

interface EmptyStateProps {
  icon: BrandIcon
  /** The current state, for example 还没有日记. */
  title: string
  /** What the user can do next. */
  hint?: string
  action?: ReactNode
  className?: string
}

/** A page or list with nothing in it yet. */
export function EmptyState({ icon: Icon, title, hint, action, className }: EmptyStateProps) {
  return (
    <StateNotice mark={<Icon size={56} strokeWidth={1} />} title={title} text={hint} className={className}>
      {action}
    </StateNotice>
  )
}

interface StateNoticeProps {
  mark: ReactNode
  title: string
  text?: string
  className?: string
  children?: ReactNode
}

/** The common layout of empty and failed states: icon, title, text and buttons. */
export function StateNotice({ mark, title, text, className, children }: StateNoticeProps) {
  return (
    <div className={cn('grid justify-items-center gap-1.5 px-6 py-10 text-center', className)}>
      <div className="mb-2">{mark}</div>
      <h2 className="font-semibold text-balance wrap-anywhere break-keep">{title}</h2>
      {text !== undefined && (
        <p className="min-h-5.5 max-w-68 text-sm text-balance wrap-anywhere break-keep text-muted-foreground">{text}</p>
      )}
      {children && <div className="mt-3">{children}</div>}
    </div>
  )
}
