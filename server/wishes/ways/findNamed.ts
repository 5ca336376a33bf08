/** They stand in most sentences, and tell no name from another. */
const COMMON =
  /[早晚]上|[上下](?=[周个午])|[的了过完好啊呀吧呢嘛我你他她它们都也还就又再才把给和跟去来要在是不没有这那个件事今明后天早晚午周月号点分改到一二两三四五六七八九十半\d]/g
/** Letters of Chinese and words of other languages that tell something. */
export const piecesOf = (words: string) =>
  new Set(
    words
      .toLowerCase()
      .replace(COMMON, ' ')
      .match(/[a-z]{2,}|\p{Script=Han}/gu),
  )

/** Others wait while names are looked through, and some have millions of letters. */
const LONGEST = 200

/** Of all that has a name the one that a sentence speaks of; where `isSure` is false, a single letter is enough. */
export function findNamed<Named extends { name: string }>(
  among: readonly Named[],
  text: string,
  isSure = true,
): Named | undefined {
  const told = piecesOf(text)
  const alike = among.map((one) => {
    const pieces = [...piecesOf(one.name.slice(0, LONGEST))]
    const shared = pieces.filter((piece) => told.has(piece)).length
    // 晚饭改成 55: by its pieces 早饭 would do as well, for 早 and 晚 are no pieces.
    const isWhole = text.includes(one.name)
    return { one, shared, part: shared / pieces.length, isWhole }
  })
  const [best] = alike
    .filter(({ shared, part }) => shared > (isSure && part < 1 ? 1 : 0))
    .sort((a, b) => b.shared * b.part - a.shared * a.part || Number(b.isWhole) - Number(a.isWhole))
  return best?.one
}
