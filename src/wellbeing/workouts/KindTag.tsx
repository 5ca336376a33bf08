import type { ReactNode } from 'react'

/** What kind of course or step it is, in a quiet word behind its name. */
export const KindTag = ({ children }: { children: ReactNode }) => (
  <span className="shrink-0 text-xs font-normal text-muted-foreground">{children}</span>
)
