type Plain = Record<string, unknown>

/** True for the objects and lists of a JSON response, but not for a `Blob` or a `Map`, for example. */
const isPlain = (value: unknown): value is Plain =>
  typeof value === 'object' &&
  value !== null &&
  (Array.isArray(value) || Object.getPrototypeOf(value) === Object.prototype)

const idOf = (value: unknown): unknown => (isPlain(value) ? value.id : undefined)

/**
 * Returns the newly loaded data, but with the earlier objects wherever their content is the same. React then renders only
 * what has changed. Records in a list are recognised by their `id`.
 */
export function keepUnchanged<Data>(before: unknown, now: Data): Data {
  if (before === now || !isPlain(before) || !isPlain(now) || Array.isArray(before) !== Array.isArray(now)) return now
  const fields: Plain = now
  const records = Array.isArray(before) && new Map(before.map((item) => [idOf(item), item]))
  const names = Object.keys(fields)
  let isSame = names.length === Object.keys(before).length && names.every((name) => name in before)
  for (const name of names) {
    const value = fields[name]
    if (value === before[name]) continue
    const id = records && idOf(value)
    const kept = keepUnchanged(records && id !== undefined ? records.get(id) : before[name], value)
    // `now` itself is changed, which is harmless for other screens that show it: the content stays the same.
    if (kept !== value) fields[name] = kept
    isSame &&= kept === before[name]
  }
  return isSame ? (before as Data) : now
}
