import { stripChatTokens } from '@/chat/engine/messages/chatTokens'
import { findLinkDefinitions, removeLinkDefinitions } from '@/markdown/linkDefinitions'
import { stripLeadingCheckMarks } from '@/markdown/stripLeadingCheckMarks'
import { replaceWechatEmojiCodes } from '@/markdown/wechatEmoji'

/** Maximum length of the text that is read aloud from one message. */
export const READ_ALOUD_MAX_CHARS = 3_000
/** A long text is cut after its last whole sentence, unless that leaves fewer characters than this. */
const MIN_CUT_CHARS = 1_800

export const collapseWhitespace = (text: string): string => text.replace(/\s+/g, ' ')

/** Parts of a reply that are not spoken, and their replacements. Applied in this order. */
const UNSPOKEN: readonly (readonly [pattern: RegExp, spoken: string])[] = [
  [/<tool_calls>[\s\S]*?<\/tool_calls>/g, ' '],
  [/<tool[^>]*>/g, ' '],
  [/```[\s\S]*?```/g, ' '],
  [/!\[[^\]]*\]\([^)]*\)/g, ' '],
  [/\[([^\]]+)\](?:\([^)]*\)|\[[^\]]*\])/g, '$1'],
]
const MARKUP: readonly (readonly [pattern: RegExp, spoken: string])[] = [
  [/https?:\/\/[^\s)\]>]*/g, ' '],
  // Horizontal rules, and the separator line below a table header.
  [/^[|:*_ \t-]+$/gm, ''],
  [/^[^\S\n]{0,3}(?:#{1,6}[^\S\n]+|>[^\S\n]?|[-*+][^\S\n]+(?:\[[ x]\][^\S\n]+)?|\d+[.)、][^\S\n]+)/gim, ''],
  [/[*_~`]|==|<\/?u>/gi, ''],
  [/\||<[^>]*>/g, ' '],
]
const withoutAll = (text: string, parts: typeof UNSPOKEN): string =>
  parts.reduce((rest, [pattern, spoken]) => rest.replace(pattern, spoken), text)

/** Returns the text of a message that can be spoken: without formatting, code, images and URLs. */
export function cleanTextForSpeech(text: string | null | undefined, { preserveLineBreaks = false } = {}): string {
  if (!text) return ''
  const shown = stripChatTokens(text)
  const styled = removeLinkDefinitions(shown, findLinkDefinitions(shown)).replace(
    /%%\{\.sec[^}]*\}([^%]*)%%/g,
    (_, content: string) => content || ' ',
  )
  const words = withoutAll(stripLeadingCheckMarks(replaceWechatEmojiCodes(withoutAll(styled, UNSPOKEN))), MARKUP)
  if (!preserveLineBreaks) return collapseWhitespace(words).trim()
  return words
    .replace(/\r\n?/g, '\n')
    .replace(/[^\S\n]+/g, ' ')
    .replace(/ ?\n ?/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

export const hasSpeakableText = (text: string | null | undefined): boolean => cleanTextForSpeech(text) !== ''

/** Moves a cut position to the left if it is inside a surrogate pair, such as an emoji. */
const cutBefore = (text: string, at: number): number => (/[\uD800-\uDBFF]/.test(text.charAt(at - 1)) ? at - 1 : at)

/** Cuts a text to the maximum length, if possible after a sentence. */
export function truncateForSpeech(text: string): { text: string; truncated: boolean } {
  if (text.length <= READ_ALOUD_MAX_CHARS) return { text, truncated: false }
  const head = text.slice(0, cutBefore(text, READ_ALOUD_MAX_CHARS))
  const end = Math.max(...Array.from('。！？!?；;', (mark) => head.lastIndexOf(mark)))
  return { text: end > MIN_CUT_CHARS ? head.slice(0, end + 1) : head, truncated: true }
}
