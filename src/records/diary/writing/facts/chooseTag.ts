/** What the tag field offers for the typed text. */

const ROOM = 10

/** Removes a "#" at the beginning. Tags are shown with it, so some people type it too. */
const readTag = (query: string): string => query.trim().replace(/^[#＃]\s*/, '')

export interface TagOffer {
  names: string[]
  /** The typed text, if no tag matches it. */
  newName?: string
}

export function offerTags(all: readonly string[], chosen: readonly string[], query: string): TagOffer {
  const wanted = readTag(query).toLowerCase()
  const names = all.filter((name) => !chosen.includes(name) && name.toLowerCase().includes(wanted))
  return { names: names.slice(0, ROOM), newName: names.length || !wanted ? undefined : wanted }
}

/**
 * The tag that Enter adds: the tag with exactly this name, the first one whose name contains the text, or the text
 * itself. Upper and lower case count as different.
 */
export function tagForEnter(all: readonly string[], chosen: readonly string[], query: string): string | undefined {
  const wanted = readTag(query)
  if (!wanted || all.includes(wanted)) return wanted || undefined
  return all.find((name) => !chosen.includes(name) && name.includes(wanted)) ?? wanted
}
