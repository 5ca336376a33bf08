/** What the tag field offers for the words in it. */

const ROOM = 10

/** A tag is shown with its mark, and some people write that, too. */
const readTag = (query: string): string => query.trim().replace(/^[#＃]\s*/, '')

export interface TagOffer {
  names: string[]
  /** Nothing is called so yet. */
  newName?: string
}

export function offerTags(all: readonly string[], chosen: readonly string[], query: string): TagOffer {
  const wanted = readTag(query).toLowerCase()
  const names = all.filter((name) => !chosen.includes(name) && name.toLowerCase().includes(wanted))
  return { names: names.slice(0, ROOM), newName: names.length || !wanted ? undefined : wanted }
}

/** What Enter takes: the tag of this very name, the first one with exactly these letters in it, or the words themselves. */
export function tagForEnter(all: readonly string[], chosen: readonly string[], query: string): string | undefined {
  const wanted = readTag(query)
  if (!wanted || all.includes(wanted)) return wanted || undefined
  return all.find((name) => !chosen.includes(name) && name.includes(wanted)) ?? wanted
}
