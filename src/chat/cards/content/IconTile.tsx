import type { ComponentType } from 'react'
import { cn } from '@/ui/cn'

interface IconTileProps {
  icon: ComponentType<{ size?: number; 'aria-hidden'?: boolean }>
  /** Classes for the colours. */
  className?: string
}

/** An icon for the type of a card's content. */
export const IconTile = ({ icon: Icon, className = 'bg-fill text-muted-foreground' }: IconTileProps) => (
  <span className={cn('grid size-10 shrink-0 place-items-center rounded-inner', className)}>
    <Icon size={20} aria-hidden />
  </span>
)
