import type { ReactNode } from 'react'

/** What kind of course or step it is, in a quiet word behind its name. */
export const KindTag = ({ children }: { children: ReactNode }) => (
  <span className="max-w-1/2 shrink-0 truncate text-xs font-normal text-muted-foreground">{children}</span>
)
