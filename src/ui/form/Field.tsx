import type { ReactNode } from 'react'

interface FieldProps {
  label: string
  /** What it means, below it. */
  note?: string
  /** For buttons: a label around them would press the first. */
  isGroup?: boolean
  children: ReactNode
}

/** A part of a form under its name. */
export function Field({ label, note, isGroup, children }: FieldProps) {
  const Element = isGroup ? 'div' : 'label'
  return (
    <Element className="block">
      <span className="block pb-1.5 text-sm">{label}</span>
      {children}
      {note && <p className="pt-1.5 text-xs text-muted-foreground">{note}</p>}
    </Element>
  )
}
