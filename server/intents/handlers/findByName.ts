/** Words that occur in most sentences, so they don't help to distinguish names. */
const COMMON =
  /[早晚]上|[上下](?=[周个午])|[的了过完好啊呀吧呢嘛我你他她它们都也还就又再才把给和跟去来要在是不没有这那个件事今明后天早晚午周月号点分改到一二两三四五六七八九十半\d]/g
/** The significant parts of a text: Chinese characters, and words in Latin letters. */
export const keywordsOf = (words: string) =>
  new Set(
    words
      .toLowerCase()
      .replace(COMMON, ' ')
      .match(/[a-z]{2,}|\p{Script=Han}/gu),
  )

/** Only the beginning of a name is compared: some have millions of characters, which would block the server. */
const MAX_NAME_LENGTH = 200

/** Finds the item whose name is mentioned in a text. If `isSure` is false, a single shared character is enough. */
export function findByName<Named extends { name: string }>(
  among: readonly Named[],
  text: string,
  isSure = true,
): Named | undefined {
  const told = keywordsOf(text)
  const alike = among.map((one) => {
    const pieces = [...keywordsOf(one.name.slice(0, MAX_NAME_LENGTH))]
    const shared = pieces.filter((piece) => told.has(piece)).length
    // For 晚饭改成 55, 早饭 would match as well as 晚饭, because 早 and 晚 are ignored. So a name that occurs as a
    // whole comes first.
    const isWhole = text.includes(one.name)
    return { one, shared, part: shared / pieces.length, isWhole }
  })
  const [best] = alike
    .filter(({ shared, part }) => shared > (isSure && part < 1 ? 1 : 0))
    .sort((a, b) => b.shared * b.part - a.shared * a.part || Number(b.isWhole) - Number(a.isWhole))
  return best?.one
}
