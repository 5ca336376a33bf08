import { findWithinMarks, replaceFinds } from './findWithinMarks'

/** Regions of markdown that rewriting steps must leave as they are. */
export const REGIONS = {
  fencedCode:
    /(^|\n)[ \t]{0,3}(`{3,}|~{3,})[^\n]*(?:\n[\s\S]*?(?:\n[ \t]{0,3}\2[ \t]*(?=\n|$)|$(?![\s\S]))|$(?![\s\S]))/g,
  indentedCode: /(^|\n)(?:(?: {4}|\t)[^\n]*(?:\n|$(?![\s\S])))+/g,
  inlineCode: /(`+)(?!`)[\s\S]*?[^`]\1(?!`)/g,
  link: /!?\[[^\]]{0,1000}\]\([^)\n]*\)/g,
  address: /()(https?:\/\/[^\s<>"'\0，。、；：！？（）《》【】“”‘’「」『』]+)()/g,
  email: /[\w.%+-]{1,64}@[A-Za-z\d-]+(?:\.[A-Za-z\d-]+)+/g,
  anchor: /<a\b[^>]*>[\s\S]*?<\/a>/gi,
  tag: /<\/?[a-z][^>\n]*>/gi,
}

/**
 * Runs a rewriting step on a text in which the given regions are hidden. Later patterns see
 * the marks of earlier ones, so nothing inside a code block is taken for a link. A text that brings such marks
 * itself would be put together for ever.
 */
export function rewriteOutside(text: string, regions: readonly RegExp[], rewrite: (text: string) => string): string {
  const saved: string[] = []
  const hide = (found: string) => `\0${saved.push(found) - 1}\0`
  const hidden = regions.reduce(
    (rest, region) =>
      region === REGIONS.address
        ? replaceFinds(rest, findWithinMarks(rest, region), ({ from, to }) => hide(rest.slice(from, to)))
        : rest.replace(region, hide),
    text.replaceAll('\0', ''),
  )
  let result = rewrite(hidden)
  // Marks may stand inside saved regions too.
  for (let depth = 0; depth < regions.length && result.includes('\0'); depth++)
    result = result.replace(/\0(\d+)\0/g, (mark, index: string) => saved[Number(index)] ?? mark)
  return result
}
