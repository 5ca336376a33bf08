import type { ReactNode } from 'react'
import { Surface } from '@/ui/overlays/Surface'

/** In place of records or a drawing: what is missing, and what to do about it. */
export const BlockNotice = ({ title, text, children }: { title: string; text?: string; children?: ReactNode }) => (
  <Surface className="grid justify-items-center gap-1 rounded-card px-4 py-6 text-center">
    <p className="text-sm">{title}</p>
    {text && <p className="text-xs text-balance wrap-anywhere break-keep text-muted-foreground">{text}</p>}
    {children && <div className="pt-2">{children}</div>}
  </Surface>
)
