import type { ReactNode } from 'react'

/** A question with several possible answers. */
export const FieldGroup = ({ title, children }: { title: string; children: ReactNode }) => (
  <fieldset className="min-w-0">
    <legend className="mb-2 text-sm">{title}</legend>
    {children}
  </fieldset>
)
