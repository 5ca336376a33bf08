const MARKS: readonly (readonly [RegExp, string])[] = [
  [/```[\s\S]*?```/g, ' '],
  [/!\[[^\]]*\]\([^)]*\)/g, ' '],
  [/\[([^\]]*)\]\([^)]*\)/g, '$1'],
  [/<\/?[a-z][^>]*>/gi, ' '],
  [/^ {0,3}#{1,6} */gm, ''],
  [/\*\*(.+?)\*\*/g, '$1'],
  [/__(.+?)__/g, '$1'],
  [/\*(.+?)\*/g, '$1'],
  [/_(.+?)_/g, '$1'],
  [/~~(.+?)~~/g, '$1'],
  [/`(.+?)`/g, '$1'],
  [/^ {0,3}> ?/gm, ''],
  [/^\s*(?:[-*+]|\d+\.)\s+/gm, ''],
  [/^-{3,}$/gm, ' '],
  [/\s+/g, ' '],
]

/** Turns Markdown into one line of plain text. */
export function toPlainPreview(text: string | null | undefined, max = 42): string {
  // An escaped character, such as `\_`, is ordinary text. A placeholder protects it until the Markdown is removed.
  const kept: string[] = []
  const keep = (_: string, mark: string) => `\0${kept.push(mark) - 1}\0`
  const withoutEscapes = (text ?? '').replaceAll('\0', '').replace(/\\([!-/:-@[-`{-~])/g, keep)
  const plain = MARKS.reduce((rest, [mark, replacement]) => rest.replace(mark, replacement), withoutEscapes)
    .replace(/\0(\d+)\0/g, (_, index: string) => kept[Number(index)]!)
    .trim()
  // Cuts between whole characters, because half an emoji would be shown as a question mark.
  const characters = Array.from(plain)
  return characters.length <= max ? plain : `${characters.slice(0, max).join('').trim()}…`
}
