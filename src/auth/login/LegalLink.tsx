import type { ReactNode } from 'react'

export const LegalLink = ({ href, children }: { href: string; children: ReactNode }) => (
  <a href={href} target="_blank" rel="noreferrer" className="text-foreground hover:text-primary">
    {children}
  </a>
)
