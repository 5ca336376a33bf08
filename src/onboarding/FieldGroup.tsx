import type { ReactNode } from 'react'

/** Several answers to one question. */
export const FieldGroup = ({ title, children }: { title: string; children: ReactNode }) => (
  <fieldset className="min-w-0">
    <legend className="mb-2 text-sm">{title}</legend>
    {children}
  </fieldset>
)
