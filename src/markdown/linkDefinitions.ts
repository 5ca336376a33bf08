import { REGIONS, rewriteOutside } from './links/protectRegions'

/** A reference link definition: `[label]: address`. Without an address the line is plain text. */
const DEFINITION =
  /^ {0,3}\[([^\]\n]+)\]:[ \t]*(?:\n[ \t]+)?<?((?:[a-z][a-z\d+.-]*:|\.{0,2}\/|#)[^\s<>]*)>?(?:[ \t]+(?:"[^"\n]*"|'[^'\n]*'|\([^)\n]*\)))?[ \t]*$/gim

/**
 * Returns the reference link definitions of a text, each as `label⇥address`. Returns none if no link in the text uses
 * them: a line such as `[官网]: https://a.cn` is then plain text, which the user should see.
 */
export function findLinkDefinitions(text: string): string[] {
  if (!text.includes(']:')) return []
  const words = text.replace(REGIONS.fencedCode, '')
  const definitions = [...words.matchAll(DEFINITION)].map(([, label, href]) => `${label}\t${href}`)
  return definitionsFor(words.replace(DEFINITION, ''), definitions) ? definitions : []
}

/** Removes the definitions from a text, because they are not shown. */
export const removeLinkDefinitions = (text: string, definitions: string | readonly string[]): string =>
  definitions.length && text.includes(']:')
    ? rewriteOutside(text, [REGIONS.fencedCode], (open) => open.replace(DEFINITION, ''))
    : text

export function definitionsFor(text: string, definitions: readonly string[]): string {
  if (!definitions.length || !text.includes('[')) return ''
  const words = text.toLowerCase().replace(/\s+/g, ' ')
  return definitions.filter((line) => words.includes(`[${line.split('\t')[0]!.toLowerCase()}]`)).join('\n')
}

export function readDefinitions(lines: string): { label: string; href: string }[] {
  return lines ? lines.split('\n').map((line) => ({ label: line.split('\t')[0]!, href: line.split('\t')[1]! })) : []
}
