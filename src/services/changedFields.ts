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

/**
 * The changes of a form that may have to be sent more than once. A try without an answer may have taken effect, so its
 * fields go along from then on, even when the user has put them back.
 */
export function changesToSend<Form extends object>(known: object): (form: Form) => Partial<Form> {
  const tried = new Set<string>()
  return (form) => {
    Object.keys(changedFields(known, form)).forEach((field) => tried.add(field))
    return Object.fromEntries(Object.entries(form).filter(([field]) => tried.has(field))) as Partial<Form>
  }
}
