/** [namespace, name, parameters]. All queries of a namespace are refreshed together. */
export type QueryKey = readonly [namespace: string, name: string, parameters?: unknown]

/** The same query gives the same text, whatever the order of its parameters. */
export const stableQueryKey = ([namespace, name, parameters]: QueryKey): string =>
  `${namespace}:${name}:${serialize(parameters)}`

function serialize(value: unknown): string {
  if (value === null || value === undefined) return ''
  if (Array.isArray(value)) return `[${value.map(serialize).join(',')}]`
  if (typeof value !== 'object') return String(value as string | number | boolean)
  const entries = Object.entries(value).filter(([, field]) => field !== undefined)
  entries.sort(([a], [b]) => a.localeCompare(b))
  return `{${entries.map(([name, field]) => `${name}:${serialize(field)}`).join(',')}}`
}
