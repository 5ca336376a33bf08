import { defineLanguageFacet, Language, type syntaxTree } from '@codemirror/language'
import {
  Autolink,
  InlineContext,
  parser,
  TaskList,
  type BlockContext,
  type DelimiterType,
  type Line,
  type MarkdownConfig,
} from '@lezer/markdown'
import { isWordCharacter } from '@/markdown/links/findWithinMarks'
import { countLiteralMarks } from '@/markdown/literalMarks'

/**
 * Markdown as the whole app reads it. Standard parsers don't show **标题：**正文 in bold, because they expect a space after
 * a mark that follows punctuation. Chinese text has no spaces.
 */

/**
 * The delimiter type that the markdown library uses for `*`. Only with this type, the parser can split the `***` in
 * `***bold and italic** italic*`. The library doesn't export the type, so it is read while a `*` is parsed.
 */
const STARS = ((): DelimiterType => {
  let type: DelimiterType | undefined
  const readType = (cx: InlineContext) => {
    type = cx.getDelimiterAt(0)?.type
    return -1
  }
  parser.configure({ parseInline: [{ name: 'ReadStar', parse: readType }] }).parse('*a')
  return type!
})()
const STRIKE: DelimiterType = { resolve: 'Strikethrough', mark: 'StrikethroughMark' }
const HIGHLIGHT: DelimiterType = { resolve: 'Highlight', mark: 'HighlightMark' }
const UNDERLINE: DelimiterType = { resolve: 'Underline', mark: 'UnderlineMark' }

const STAR = '*'.charCodeAt(0)
const TILDE = '~'.charCodeAt(0)
const EQUALS = '='.charCodeAt(0)
const LESS = '<'.charCodeAt(0)
const GREATER = '>'.charCodeAt(0)
const BRACKET = ']'.charCodeAt(0)

const BLANK = /^\s?$/
const PUNCTUATION = /[\p{P}\p{S}]/u
const CHINESE = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\u3000-\u303f\uff00-\uffef]/u

/** Whether the marks between `from` and `to`, such as `**`, may begin or end a formatted part of the text. */
function sidesOf(cx: InlineContext, from: number, to: number): { opens: boolean; closes: boolean } {
  const before = from > cx.offset ? cx.slice(from - 1, from) : ''
  const after = to < cx.end ? cx.slice(to, to + 1) : ''
  const isFree = (side: string) => BLANK.test(side) || PUNCTUATION.test(side) || CHINESE.test(side)
  return {
    opens: !BLANK.test(after) && (!PUNCTUATION.test(after) || CHINESE.test(after) || isFree(before)),
    closes: !BLANK.test(before) && (!PUNCTUATION.test(before) || CHINESE.test(before) || isFree(after)),
  }
}

function runEnd(cx: InlineContext, next: number, pos: number): number {
  let end = pos
  while (end < cx.end && cx.char(end) === next) end++
  return end
}

function parseStars(cx: InlineContext, next: number, pos: number): number {
  if (next !== STAR) return -1
  const end = runEnd(cx, next, pos)
  const { opens, closes } = sidesOf(cx, pos, end)
  return cx.addDelimiter(STARS, pos, end, opens, closes)
}

function parseTildes(cx: InlineContext, next: number, pos: number): number {
  if (next !== TILDE || runEnd(cx, next, pos) - pos !== 2) return -1
  const { opens, closes } = sidesOf(cx, pos, pos + 2)
  return cx.addDelimiter(STRIKE, pos, pos + 2, opens, closes)
}

function parseUnderline(cx: InlineContext, next: number, pos: number): number {
  if (next !== LESS) return -1
  if (cx.slice(pos, Math.min(pos + 3, cx.end)) === '<u>') return cx.addDelimiter(UNDERLINE, pos, pos + 3, true, false)
  if (cx.slice(pos, Math.min(pos + 4, cx.end)) === '</u>') return cx.addDelimiter(UNDERLINE, pos, pos + 4, false, true)
  return -1
}

/** Highlights `==text==`, but neither the comparison `a==b` nor the arrow `==>`. */
function parseHighlight(cx: InlineContext, next: number, pos: number): number {
  if (next !== EQUALS || runEnd(cx, next, pos) - pos !== 2) return -1
  const { opens, closes } = sidesOf(cx, pos, pos + 2)
  const isWordAt = (at: number) => at >= cx.offset && at < cx.end && isWordCharacter(cx.slice(at, at + 1))
  const isInWord = isWordAt(pos - 1) && isWordAt(pos + 2)
  const mayOpen = opens && !isInWord && cx.char(pos + 2) !== GREATER
  return cx.addDelimiter(HIGHLIGHT, pos, pos + 2, mayOpen, closes && !isInWord)
}

/** Skips characters that look like marks but are plain text: `2*3*4`, `牛奶*2`, `^_^`, `好~~~`. */
function parseAsWritten(cx: InlineContext, _next: number, pos: number): number {
  const count = countLiteralMarks(cx.text, pos - cx.offset)
  return count ? pos + count : -1
}

/** Brackets without an address are plain text: `[开心]今天`, or the inner ones in `[[重磅] 新品](https://a.cn)`. */
function parseBrackets(cx: InlineContext, next: number, pos: number): number {
  if (next !== BRACKET || (pos + 1 < cx.end && cx.slice(pos + 1, pos + 2) === '(')) return -1
  const open = cx.findOpeningDelimiter(InlineContext.linkStart)
  if (open !== null) cx.takeContent(open).forEach((element) => cx.addElement(element))
  return pos + 1
}

/** A line that begins with `~~~好的` is not a code block, and one that begins with `>_<` is not a quote. */
const LINE_AS_WRITTEN = /^(?:~{3,}(?!~).*[^\s -}]|>[^\s<>]{1,3}<)/

function parseLineAsWritten(cx: BlockContext, line: Line): boolean {
  const text = line.text.slice(line.pos)
  if (!LINE_AS_WRITTEN.test(text)) return false
  const from = cx.lineStart + line.pos
  cx.addElement(cx.elt('Paragraph', from, from + text.length, cx.parser.parseInline(text, from)))
  cx.nextLine()
  return true
}

const diaryMarks: MarkdownConfig = {
  defineNodes: ['Strikethrough', 'StrikethroughMark', 'Highlight', 'HighlightMark', 'Underline', 'UnderlineMark'],
  remove: ['LinkReference'],
  parseBlock: [{ name: 'DiaryLineAsWritten', parse: parseLineAsWritten, before: 'FencedCode' }],
  parseInline: [
    { name: 'DiaryAsWritten', parse: parseAsWritten, before: 'Emphasis' },
    { name: 'DiaryBrackets', parse: parseBrackets, before: 'LinkEnd' },
    { name: 'DiaryStars', parse: parseStars, before: 'Emphasis' },
    { name: 'DiaryStrike', parse: parseTildes, before: 'Emphasis' },
    { name: 'DiaryHighlight', parse: parseHighlight, before: 'Emphasis' },
    { name: 'DiaryUnderline', parse: parseUnderline, before: 'HTMLTag' },
  ],
}

const facet = defineLanguageFacet()

export const diaryLanguage = new Language(facet, parser.configure([TaskList, Autolink, diaryMarks]), [], 'diary')

export type Tree = ReturnType<typeof syntaxTree>
export type TreeNode = Tree['topNode']
