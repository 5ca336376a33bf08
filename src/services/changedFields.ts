/**
 * A form gives all its fields. Those it left alone are not sent: another device may have changed them meanwhile. A field
 * without a value is as good as a missing one.
 */
export function changedFields<Form extends object>(known: object, form: Form): Partial<Form> {
  const before = known as Record<string, unknown>
  const isOther = ([field, value]: [string, unknown]) =>
    JSON.stringify(value ?? null) !== JSON.stringify(before[field] ?? null)
  return Object.fromEntries(Object.entries(form).filter(isOther)) as Partial<Form>
}
