import { findLinkDefinitions } from './linkDefinitions'
import { extractMarkdownImageUrls, resolveImageSrc } from './media/mediaAddresses'
import { markdownBlocks } from './splitMarkdown'

/** A part of a text. It contains only complete blocks, such as paragraphs and lists. */
interface TextSection {
  text: string
  pictures: readonly string[]
}

interface SectionedText {
  sections: readonly TextSection[]
  pictures: readonly string[]
  definitions: readonly string[]
}

const SECTION_LENGTH = 3000

/** Where the first section ends; undefined while it may still grow. */
function endOfSection(text: string): number | undefined {
  if (text.length <= SECTION_LENGTH) return undefined
  let end = 0
  for (const block of markdownBlocks(text)) {
    if (end >= SECTION_LENGTH && canStartSection(block) && isWhole(text.slice(0, end))) return end
    end += block.length
  }
  return undefined
}

/**
 * Whether a section may begin with this block. A picture can't: it is shown in one row with the pictures before it.
 * Neither can a short block that begins with a dash or a number: it may still become an item of the list before it.
 */
const canStartSection = (block: string): boolean => !/^(?:!|[-*+\d].{0,10}$)/.test(block)

/**
 * Whether every tool call in this text is complete. Tool calls are removed from each section separately, so the user
 * would see one that is split between two sections.
 */
const isWhole = (text: string): boolean => text.lastIndexOf('<tool_calls>') <= text.lastIndexOf('</tool_calls>')

const readSection = (text: string): TextSection => ({
  text,
  pictures: extractMarkdownImageUrls(text).map(resolveImageSrc),
})

const reuseIfEqual = (before: readonly string[], now: string[]): readonly string[] =>
  before.length === now.length && before.every((each, index) => each === now[index]) ? before : now

/**
 * Returns a function that cuts a text into sections and remembers them. While a reply grows, only the last section is
 * read again. `pictures` and `definitions` stay the same arrays until their content changes, so finished sections are
 * not rendered again.
 */
export function createSectionReader(): (text: string) => SectionedText {
  let known: SectionedText = { sections: [], pictures: [], definitions: [] }
  let finished = ''
  return (text) => {
    let sections = text.startsWith(finished) ? known.sections.slice(0, -1) : []
    if (!sections.length) finished = ''
    for (;;) {
      const rest = text.slice(finished.length)
      const end = endOfSection(rest)
      sections = [...sections, readSection(rest.slice(0, end))]
      if (end === undefined) break
      finished = text.slice(0, finished.length + end)
    }
    known = {
      sections,
      pictures: reuseIfEqual(
        known.pictures,
        sections.flatMap((section) => section.pictures),
      ),
      definitions: reuseIfEqual(known.definitions, findLinkDefinitions(text)),
    }
    return known
  }
}
