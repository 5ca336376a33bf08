const isWithin = (value: number, min: number, max: number): boolean => value >= min && value <= max

/** A colour as stylesheets write it: `#a78bfa`, `rgb(…)`, `hsl(…)`. */
export function parseCssColorLiteral(source: string): string | undefined {
  const text = source.trim()
  if (/^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(text)) return text.toLowerCase()
  const call = /^(rgb|hsl)a?\(([^()]*)\)$/i.exec(text)
  if (!call) return undefined
  const pieces = call[2]!
    .replace(/\//g, ' ')
    .split(/[\s,]+/)
    .filter(Boolean)
  const [first = '', second = '', third = '', alpha] = pieces
  if (pieces.length < 3 || pieces.length > 4) return undefined
  const isShare = (piece: string) => piece.endsWith('%') && isWithin(parseFloat(piece), 0, 100)
  const isChannel = (piece: string) => (piece.endsWith('%') ? isShare(piece) : isWithin(parseFloat(piece), 0, 255))
  const isColor =
    call[1]!.toLowerCase() === 'rgb'
      ? [first, second, third].every(isChannel)
      : !Number.isNaN(parseFloat(first)) && isShare(second) && isShare(third)
  const isSound = alpha === undefined || isShare(alpha) || (!alpha.endsWith('%') && isWithin(parseFloat(alpha), 0, 1))
  return isColor && isSound ? text : undefined
}
