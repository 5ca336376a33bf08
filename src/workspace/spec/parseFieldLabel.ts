/** Splits a label such as 体重（kg） into name and unit. */
export function parseFieldLabel(label: string): { name: string; unit?: string } {
  const [, name, unit] = /^(.+?)[（(]([^（()）]+)[）)]$/s.exec(label) ?? []
  return name === undefined ? { name: label } : { name, unit }
}
