const CHECKED_LINE = /^(\s*(?:(?:[-*+]|\d+[.、)]|#{1,6})\s+)?)(?:✅|✔\uFE0F|☑\uFE0F|✔|☑|✓)[ \t]*(.*)$/

/** Removes check marks from the start of lines. Replies often have them there although nothing was done. */
export function stripLeadingCheckMarks(text: string): string {
  if (!/[✅✔☑✓]/.test(text)) return text
  const strip = (line: string): string => {
    const match = CHECKED_LINE.exec(line)
    if (!match) return line
    const [, prefix = '', rest = ''] = match
    return rest.trim() ? prefix + rest : prefix.trimEnd()
  }
  return text.split('\n').map(strip).join('\n')
}
