import type { ReactNode } from 'react'
import { cn } from '../cn'

const TONES = {
  plain: 'bg-fill text-muted-foreground',
  soft: 'bg-primary-soft text-primary',
  good: 'bg-success-soft text-success',
  care: 'bg-warning-soft text-warning',
  bad: 'bg-destructive-soft text-destructive',
}

/** A small label for the state or type of the element beside it. */
export const StatusBadge = ({ tone = 'plain', children }: { tone?: keyof typeof TONES; children: ReactNode }) => (
  <span className={cn('shrink-0 rounded-full px-2 text-2xs leading-4.5 font-normal', TONES[tone])}>{children}</span>
)
