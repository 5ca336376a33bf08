import type { ComponentType } from 'react'

/** What kind of thing a message's card holds. */
export const IconTile = ({ icon: Icon }: { icon: ComponentType<{ size?: number; 'aria-hidden'?: boolean }> }) => (
  <span className="grid size-10 shrink-0 place-items-center rounded-inner bg-fill text-muted-foreground">
    <Icon size={20} aria-hidden />
  </span>
)
