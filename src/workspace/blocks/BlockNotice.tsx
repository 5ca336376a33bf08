import type { ReactNode } from 'react'
import { Surface } from '@/ui/overlays/Surface'

/** Shown when a block has no records or can't draw its chart: says what is missing and what the user can do. */
export const BlockNotice = ({ title, text, children }: { title: string; text?: string; children?: ReactNode }) => (
  <Surface className="grid justify-items-center gap-1 rounded-card px-4 py-6 text-center">
    <p className="text-sm">{title}</p>
    {text && <p className="text-xs text-balance wrap-anywhere break-keep text-muted-foreground">{text}</p>}
    {children && <div className="pt-2">{children}</div>}
  </Surface>
)
