import { REGIONS, rewriteOutside } from './links/protectRegions'

/** `[label]: address` says where links that name the label lead. Without an address it is a sentence. */
const DEFINITION =
  /^ {0,3}\[([^\]\n]+)\]:[ \t]*<?((?:[a-z][a-z\d+.-]*:|[/#])[^\s<>]*)>?(?:[ \t]+(?:"[^"\n]*"|'[^'\n]*'|\([^)\n]*\)))?[ \t]*$/gim

/** Each as `label⇥address`: as plain words they tell a finished block whether anything changed for it. */
export function findLinkDefinitions(text: string): string[] {
  if (!text.includes(']:')) return []
  return [...text.replace(REGIONS.fencedCode, '').matchAll(DEFINITION)].map(([, label, href]) => `${label}\t${href}`)
}

/** Definitions are read from the whole text; where they stand, nothing is shown. */
export const removeLinkDefinitions = (text: string): string =>
  text.includes(']:') ? rewriteOutside(text, [REGIONS.fencedCode], (open) => open.replace(DEFINITION, '')) : text

/** The definitions that a block of text refers to. */
export function definitionsFor(text: string, definitions: readonly string[]): string {
  if (!definitions.length || !text.includes('[')) return ''
  const words = text.toLowerCase()
  return definitions.filter((line) => words.includes(`[${line.split('\t')[0]!.toLowerCase()}]`)).join('\n')
}

export function readDefinitions(lines: string): { label: string; href: string }[] {
  return lines ? lines.split('\n').map((line) => ({ label: line.split('\t')[0]!, href: line.split('\t')[1]! })) : []
}
