/** Replies refer to cards and generated blocks by marks in their text. */
export type ChatTextSegment =
  | { type: 'text'; content: string }
  | { type: 'card'; cardType: string; cardKey: string }
  | { type: 'ui'; uiId: string }

const TOKEN = /\[\[(?:card:([a-z_]+):([\w-]+)|ui:([\w-]+))\]\]/g
/** A mark whose end has not come yet: it is never shown half written. */
const UNFINISHED = /\[\[(?:c(?:a(?:r(?:d(?::(?:[a-z_]+(?::[\w-]*)?)?)?)?)?)?|u(?:i(?::[\w-]*)?)?)?$/

export const hasChatTokens = (text: string): boolean => text.includes('[[card:') || text.includes('[[ui:')

export function parseChatTokenSegments(source: string): ChatTextSegment[] {
  const text = source.replace(UNFINISHED, '')
  const segments: ChatTextSegment[] = []
  let at = 0
  const addText = (content: string) => content && segments.push({ type: 'text', content })
  for (const match of text.matchAll(TOKEN)) {
    addText(text.slice(at, match.index))
    const [token, cardType, cardKey, uiId] = match
    segments.push(uiId ? { type: 'ui', uiId } : { type: 'card', cardType: cardType!, cardKey: cardKey! })
    at = match.index! + token.length
  }
  addText(text.slice(at))
  return segments
}

/** The words alone, for reading aloud, copying and summaries. */
export const stripChatTokens = (text: string): string =>
  text
    .replace(TOKEN, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
