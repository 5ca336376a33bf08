/** The unit may stand in parentheses at the end: 体重（kg） */
export function parseFieldLabel(label: string): { name: string; unit?: string } {
  const [, name, unit] = /^(.+?)[（(]([^（()）]+)[）)]$/s.exec(label) ?? []
  return name === undefined ? { name: label } : { name, unit }
}
