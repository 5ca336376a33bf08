/**
 * Words that occur in most sentences, so they don't help to distinguish names. Not ignored are 早 and 晚 in names such as
 * 早饭 and 晚会, and numbers after 第, as in 第二章.
 */
const COMMON =
  /打卡|取消|[早晚]上|[早晚午](?![饭餐会课班])|[上下](?=[周个午])|[的了过完好啊呀吧呢嘛我你他她它们都也还就又再才把给和跟去来要在是不没有这那个件事今明后天周月号点分改到半]|(?<!第)[一二两三四五六七八九十\d]/g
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

/**
 * Finds the item whose name is mentioned in a text. The text must contain the whole name or several of its characters. If
 * `isSure` is false, a single character is enough.
 */
export function findByName<Named extends { name: string }>(
  among: readonly Named[],
  text: string,
  isSure = true,
): Named | undefined {
  const told = keywordsOf(text)
  const alike = among.map((one) => {
    const pieces = [...keywordsOf(one.name.slice(0, MAX_NAME_LENGTH))]
    const shared = pieces.filter((piece) => told.has(piece)).length
    // For 练习2做完了, 练习1 would match as well as 练习2, because most numbers are ignored. So a name that occurs as a
    // whole comes first.
    const isWhole = text.includes(one.name)
    return { one, shared, part: shared / pieces.length, isWhole }
  })
  const [best] = alike
    .filter(({ shared, isWhole }) => shared > (isSure && !isWhole ? 1 : 0))
    .sort((a, b) => b.shared * b.part - a.shared * a.part || Number(b.isWhole) - Number(a.isWhole))
  return best?.one
}
