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

/** One line of plain words from Markdown. */
export function toPlainPreview(text: string | null | undefined, max = 42): string {
  // An escaped mark is a letter of a name, so it waits aside.
  const kept: string[] = []
  const keep = (_: string, mark: string) => `\0${kept.push(mark) - 1}\0`
  const withoutEscapes = (text ?? '').replaceAll('\0', '').replace(/\\([!-/:-@[-`{-~])/g, keep)
  const plain = MARKS.reduce((rest, [mark, replacement]) => rest.replace(mark, replacement), withoutEscapes)
    .replace(/\0(\d+)\0/g, (_, index: string) => kept[Number(index)]!)
    .trim()
  // By whole characters: half an emoji is a question mark.
  const characters = Array.from(plain)
  return characters.length <= max ? plain : `${characters.slice(0, max).join('').trim()}…`
}
