const NAME = /^\p{Script=Han}{2,8}$/u
const SPAN = /^\p{Script=Han}{1,8}$/u
const ONE_HAN = /^\p{Script=Han}$/u
const ONLY_NUMERALS = /^[零〇一二两三四五六七八九十百千万]+$/
const NO_NAMES = /还没|已经|尚未|上午|下午|毫升|分钟/

/** Returns the name that the user has corrected in a transcript, or undefined if the correction isn't about a name. */
export function suggestSalutationFromEdit(before: string, after: string): string | undefined {
  const limit = Math.min(before.length, after.length)
  let prefix = 0
  while (prefix < limit && before[prefix] === after[prefix]) prefix += 1
  let suffix = 0
  while (suffix < limit - prefix && before[before.length - 1 - suffix] === after[after.length - 1 - suffix]) suffix += 1

  const removed = before.slice(prefix, before.length - suffix)
  const end = after.length - suffix
  const inserted = after.slice(prefix, end)
  if (!SPAN.test(removed) || !SPAN.test(inserted) || NO_NAMES.test(removed + inserted)) return undefined
  if (ONLY_NUMERALS.test(removed) && ONLY_NUMERALS.test(inserted)) return undefined

  const name = inserted.length > 1 ? inserted : widen(after, prefix, end)
  return NAME.test(name) ? name : undefined
}

/** Adds the neighbouring character, because a single character is only a part of a name. */
function widen(text: string, start: number, end: number): string {
  const next = text[end] ?? ''
  if (ONE_HAN.test(next)) return text.slice(start, end) + next
  return (text[start - 1] ?? '') + text.slice(start, end)
}
