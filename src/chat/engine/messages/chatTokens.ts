/** The text of a reply has tokens in place of cards and UI blocks, such as `[[card:goal:id]]` and `[[ui:id]]`. */
export type ChatTextSegment =
  | { type: 'text'; content: string }
  | { type: 'card'; cardType: string; cardKey: string }
  | { type: 'ui'; uiId: string }

const TOKEN = /\[\[(?:card:([a-z_]+):([\w-]+)|ui:([\w-]+))\]\]/g
/** An incomplete token at the end of a text that is still streaming. It is hidden until the rest has arrived. */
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

/** Removes all tokens, for reading aloud, copying and summaries. */
export const stripChatTokens = (text: string): string =>
  text
    .replace(TOKEN, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
