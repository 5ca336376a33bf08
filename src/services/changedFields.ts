/**
 * The fields of `form` that differ from `known`. Unchanged fields are not sent, because another device may have changed
 * them meanwhile. `null`, `undefined` and a missing field count as equal.
 */
export function changedFields<Form extends object>(known: object, form: Form): Partial<Form> {
  const before = known as Record<string, unknown>
  const isOther = ([field, value]: [string, unknown]) =>
    JSON.stringify(value ?? null) !== JSON.stringify(before[field] ?? null)
  return Object.fromEntries(Object.entries(form).filter(isOther)) as Partial<Form>
}

/**
 * For a form whose changes may have to be sent more than once. An attempt without a response may have taken effect, so
 * later attempts send its fields again, even if the user has changed them back.
 */
export function changesToSend<Form extends object>(known: object): (form: Form) => Partial<Form> {
  const tried = new Set<string>()
  return (form) => {
    Object.keys(changedFields(known, form)).forEach((field) => tried.add(field))
    return Object.fromEntries(Object.entries(form).filter(([field]) => tried.has(field))) as Partial<Form>
  }
}
