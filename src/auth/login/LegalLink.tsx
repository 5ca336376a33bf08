import type { ReactNode } from 'react'

export const LegalLink = ({ href, children }: { href: string; children: ReactNode }) => (
  <a
    href={href}
    target="_blank"
    rel="noreferrer"
    className="text-foreground underline underline-offset-2 hover:text-primary"
  >
    {children}
  </a>
)
