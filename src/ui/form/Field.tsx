import type { ReactNode } from 'react'

interface FieldProps {
  label: string
  /** An explanation below the field. */
  note?: string
  /** Needed if the children are buttons: a click on a `<label>` around them would press the first one. */
  isGroup?: boolean
  children: ReactNode
}

/** A form field with its label above. */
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
