/** One change in a new version: `parts` replaces the words or paragraphs `from` to `to` of the old text. */
interface Change {
  from: number
  to: number
  parts: readonly string[]
}

/**
 * Maximum size of the table in which `findCommon` compares two texts. A larger table would freeze the page, so the whole
 * section then counts as changed.
 */
const MAX_CELLS = 4_000_000

/**
 * Merges two versions of a text, paragraph by paragraph and then word by word. If both have changed the same words,
 * both paragraphs are kept, `theirs` first.
 */
export function mergeTexts(base: string, theirs: string, own: string): string {
  if (theirs === base || theirs === own) return own
  if (own === base) return theirs
  const merged = merge(paragraphsOf(base), paragraphsOf(theirs), paragraphsOf(own), { resolve: mergeParagraphs })!
  const text = merged.map((each, at) => (at && !each.startsWith('\n') ? `\n\n${each}` : each)).join('')
  // Line breaks at the end of `own` are kept: the user may have just started a new line.
  return text.replace(/^\n+/, '') + /\n*$/.exec(own)![0]
}

/** The paragraphs of a text, each with the line breaks before it. */
const paragraphsOf = (text: string): string[] => text.match(/\n*[^\n]+/g) ?? []
const wordsOf = (text: string): string[] => text.match(/[a-z\d]+|[^]/giu) ?? []

function mergeParagraphs(base: readonly string[], theirs: readonly string[], own: readonly string[]): string[] {
  const [before, one, other] = [base, theirs, own].map((parts) => wordsOf(parts.join('')))
  const merged = base.length ? merge(before!, one!, other!, { resolve: mergeWords, minDistance: 2 }) : undefined
  if (merged) return paragraphsOf(merged.join(''))
  // If one version has only continued a paragraph, the longer paragraph is enough.
  const isBegunIn = (part: string) => (longer: string) => longer.trim().startsWith(part.trim())
  const kept = theirs.filter((part) => !own.some(isBegunIn(part)))
  return [...kept, ...own.filter((part) => !kept.some(isBegunIn(part)))]
}

/**
 * Both versions may have inserted text at the same place. Whole sentences are then put one after the other. Parts of a
 * sentence aren't merged, because the result would be unreadable.
 */
const mergeWords = (base: readonly string[], theirs: readonly string[], own: readonly string[]): string[] | undefined =>
  !base.length && /[。！？!?.…]$/.test(theirs.join('')) ? [...theirs, ...own] : undefined

interface MergeOptions {
  /** Merges a section that both versions have changed. If it returns undefined, the whole text can't be merged. */
  resolve: (base: readonly string[], theirs: readonly string[], own: readonly string[]) => string[] | undefined
  minDistance?: number
}

function merge(
  base: readonly string[],
  theirs: readonly string[],
  own: readonly string[],
  { resolve, minDistance = 1 }: MergeOptions,
): string[] | undefined {
  const waiting = [theirs, own].map((version) => findChanges(base, version, minDistance))
  const merged: string[] = []
  let at = 0
  for (;;) {
    const [first] = waiting.flatMap(([next]) => next ?? []).sort((a, b) => a.from - b.from || a.to - b.to)
    if (!first) return [...merged, ...base.slice(at)]
    const { from } = first
    let { to } = first
    const taken: Change[][] = [[], []]
    const touches = (next: Change | undefined) =>
      next !== undefined &&
      (next.from < to || (next.from === from && next.to === from && to === from) || next === first)
    while (waiting.some(([next]) => touches(next)))
      waiting.forEach((changes, side) => {
        if (!touches(changes[0])) return
        const next = changes.shift()!
        taken[side]!.push(next)
        to = Math.max(to, next.to)
      })
    const [one, other] = taken.map((changes) => apply(changes, base, from, to))
    const isSame = one!.join('\0') === other!.join('\0')
    const stretch =
      !taken[1]!.length || isSame ? one : !taken[0]!.length ? other : resolve(base.slice(from, to), one!, other!)
    if (!stretch) return undefined
    merged.push(...base.slice(at, from), ...stretch)
    at = to
  }
}

function apply(changes: readonly Change[], base: readonly string[], from: number, to: number): string[] {
  const parts: string[] = []
  let at = from
  for (const change of changes) {
    parts.push(...base.slice(at, change.from), ...change.parts)
    at = change.to
  }
  return [...parts, ...base.slice(at, to)]
}

/**
 * Finds the changes of one version. Changes with fewer than `minDistance` parts between them are combined into one. A
 * rewritten sentence has some letters in common with the old one by chance. Without this rule, the result would be a
 * mixture of both sentences.
 */
function findChanges(base: readonly string[], version: readonly string[], minDistance: number): Change[] {
  let start = 0
  while (start < base.length && base[start] === version[start]) start += 1
  let [baseEnd, end] = [base.length, version.length]
  while (baseEnd > start && end > start && base[baseEnd - 1] === version[end - 1]) {
    baseEnd -= 1
    end -= 1
  }
  const changes: Change[] = []
  let [from, versionFrom] = [start, start]
  const close = (to: number, versionTo: number) => {
    const last = changes[changes.length - 1]
    if (from === to && versionFrom === versionTo) return
    const parts = version.slice(versionFrom, versionTo)
    if (!last || from - last.to >= minDistance) changes.push({ from, to, parts })
    else {
      last.parts = [...last.parts, ...base.slice(last.to, from), ...parts]
      last.to = to
    }
  }
  for (const [at, versionAt] of findCommon(base.slice(start, baseEnd), version.slice(start, end))) {
    close(start + at, start + versionAt)
    from = start + at + 1
    versionFrom = start + versionAt + 1
  }
  close(baseEnd, end)
  return changes
}

/** The positions of the longest common subsequence. */
function findCommon(one: readonly string[], other: readonly string[]): [number, number][] {
  const width = other.length + 1
  if ((one.length + 1) * width > MAX_CELLS) return []
  const lengths = new Uint32Array((one.length + 1) * width)
  for (let a = one.length - 1; a >= 0; a -= 1)
    for (let b = other.length - 1; b >= 0; b -= 1)
      lengths[a * width + b] =
        one[a] === other[b]
          ? lengths[(a + 1) * width + b + 1]! + 1
          : Math.max(lengths[(a + 1) * width + b]!, lengths[a * width + b + 1]!)
  const common: [number, number][] = []
  for (let a = 0, b = 0; a < one.length && b < other.length;)
    if (one[a] === other[b]) common.push([a++, b++])
    else if (lengths[(a + 1) * width + b]! >= lengths[a * width + b + 1]!) a += 1
    else b += 1
  return common
}
