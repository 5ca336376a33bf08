import { REGIONS, rewriteOutside } from './links/protectRegions'

/** `[label]: address` says where links that name the label lead. Without an address it is a sentence. */
const DEFINITION =
  /^ {0,3}\[([^\]\n]+)\]:[ \t]*(?:\n[ \t]+)?<?((?:[a-z][a-z\d+.-]*:|\.{0,2}\/|#)[^\s<>]*)>?(?:[ \t]+(?:"[^"\n]*"|'[^'\n]*'|\([^)\n]*\)))?[ \t]*$/gim

/**
 * Each as `label⇥address`: as plain words they tell a finished block whether anything changed for it. Where no link of
 * the text names any of them, they are sentences: `[官网]: https://a.cn`.
 */
export function findLinkDefinitions(text: string): string[] {
  if (!text.includes(']:')) return []
  const words = text.replace(REGIONS.fencedCode, '')
  const definitions = [...words.matchAll(DEFINITION)].map(([, label, href]) => `${label}\t${href}`)
  return definitionsFor(words.replace(DEFINITION, ''), definitions) ? definitions : []
}

/** Definitions are read from the whole text; where they stand, nothing is shown. */
export const removeLinkDefinitions = (text: string, definitions: string | readonly string[]): string =>
  definitions.length && text.includes(']:')
    ? rewriteOutside(text, [REGIONS.fencedCode], (open) => open.replace(DEFINITION, ''))
    : text

/** The definitions that a block of text refers to. */
export function definitionsFor(text: string, definitions: readonly string[]): string {
  if (!definitions.length || !text.includes('[')) return ''
  const words = text.toLowerCase().replace(/\s+/g, ' ')
  return definitions.filter((line) => words.includes(`[${line.split('\t')[0]!.toLowerCase()}]`)).join('\n')
}

export function readDefinitions(lines: string): { label: string; href: string }[] {
  return lines ? lines.split('\n').map((line) => ({ label: line.split('\t')[0]!, href: line.split('\t')[1]! })) : []
}
