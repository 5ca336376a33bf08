import MarkdownIt, { type StateInline, type Token } from 'markdown-it'
import cjkFriendly from 'markdown-it-cjk-friendly'
import { closeOpenEmphasis, findLastWords, isLastWords } from './closeOpenEmphasis'
import { readDefinitions } from './linkDefinitions'
import { isWordCharacter } from './links/findWithinMarks'
import { countLiteralMarks } from './literalMarks'
import { SECRET_MARK_LENGTH, secretIndexAt, type PreparedMarkdown } from './prepareMarkdown'

const md = new MarkdownIt({ html: false, breaks: true }).use(cjkFriendly)
// Links are not percent-encoded: storage keys and Chinese names stay as they were written.
md.normalizeLink = (url) => url
// Every address is accepted here. The link component checks whether it is safe; if not, only the text is shown.
md.validateLink = () => true
// The parser gets one block at a time, but a link may be defined in another block. So the parser doesn't look for
// definitions itself: `parseMarkdown` passes them to it.
md.disable('reference')

const addRule = (name: string, rule: (state: StateInline, silent: boolean) => boolean) =>
  md.inline.ruler.before('emphasis', name, rule)

/** Adds a rule for a pair of marks, such as `%%`. The text between them is not parsed as markdown. */
function rawSpan(name: string, open: string, close: string, form = /^/): void {
  addRule(name, (state, silent) => {
    const { src, pos, posMax } = state
    if (!src.startsWith(open, pos) || src[pos + open.length] === open[0]) return false
    const end = src.indexOf(close, pos + open.length)
    if (end <= pos + open.length || end + close.length > posMax) return false
    const content = src.slice(pos + open.length, end)
    if (!form.test(content)) return false
    if (!silent) state.push(name, '', 0).content = content
    state.pos = end + close.length
    return true
  })
}

/**
 * Adds a rule for a pair of marks. The text between them is parsed as markdown. If `inWords` is false, marks between
 * Latin letters or in an arrow are plain text, as in `a==b` and `==>`.
 */
function wrappingSpan(tag: string, open: string, close: string, { inWords = true } = {}): void {
  const isInWord = (text: string, at: number) =>
    !inWords && isWordCharacter(text[at - 1]) && isWordCharacter(text[at + open.length])
  const findEnd = (text: string, from: number): number => {
    const end = text.indexOf(close, from)
    return end >= 0 && isInWord(text, end) ? findEnd(text, end + close.length) : end
  }
  addRule(tag, (state, silent) => {
    const { src, pos, posMax } = state
    const start = pos + open.length
    if (!src.startsWith(open, pos) || /\s/.test(src[start] ?? ' ')) return false
    if (isInWord(src, pos) || (!inWords && (src[pos - 1] === '=' || /[=>]/.test(src[start]!)))) return false
    const found = findEnd(src, start)
    const end = found < 0 && isLastWords(state) ? posMax : found
    if (end <= start || end > posMax) return false
    if (!silent) {
      state.push(`${tag}_open`, tag, 1)
      state.pos = start
      state.posMax = end
      state.md.inline.tokenize(state)
      state.push(`${tag}_close`, tag, -1)
      state.posMax = posMax
    }
    state.pos = Math.min(end + close.length, posMax)
    return true
  })
}

addRule('found_secret', (state, silent) => {
  const index = secretIndexAt(state.src, state.pos)
  if (index < 0) return false
  const secret = (state.env as { secrets: string[] }).secrets[index] ?? ''
  const marked = /^%%(.+)%%$/.exec(secret)?.[1]
  if (!silent) state.push(marked ? 'secret_span' : 'secret', '', 0).content = marked ?? secret
  state.pos += SECRET_MARK_LENGTH
  return true
})
// `[[card:…]]` and `[[ui:…]]` refer to cards. Other double brackets are plain text or belong to a link:
// `[[1]](https://a.cn)`.
rawSpan('double_brackets', '[[', ']]', /^\s*(?:card|ui):/)
rawSpan('secret_span', '%%', '%%')
wrappingSpan('mark', '==', '==', { inWords: false })
wrappingSpan('u', '<u>', '</u>')

md.inline.ruler.before('strikethrough', 'as_written', (state, silent) => {
  const { src, pos } = state
  const count = countLiteralMarks(src, pos)
  if (!count) return false
  if (!silent) state.pending += src.slice(pos, pos + count)
  state.pos += count
  return true
})

// Without `<br>`, a table cell couldn't contain a line break.
addRule('line_break', (state, silent) => {
  const [tag] = /^<br\s*\/?>/i.exec(state.src.slice(state.pos, state.pos + 8)) ?? []
  if (!tag) return false
  if (!silent) state.push('hardbreak', 'br', 0)
  state.pos += tag.length
  return true
})

const TASK_MARK = /^\[([ xX])\] /

/** `- [x] …` is a list item with a checkbox. The mark is removed from the text and stored in the item's `meta`. */
md.core.ruler.push('task_items', ({ tokens }) => {
  tokens.forEach((token, index) => {
    const text = token.type === 'list_item_open' ? tokens[index + 2]?.children?.[0] : undefined
    const mark = text?.type === 'text' && TASK_MARK.exec(text.content)?.[1]
    if (!mark) return
    token.meta = { isDone: mark !== ' ' }
    text.content = text.content.slice(4)
  })
})

md.core.ruler.before('inline', 'last_words', findLastWords)
md.inline.ruler2.before('fragments_join', 'open_emphasis', closeOpenEmphasis)

export type { Token }

interface ParseOptions {
  /** The reference link definitions that this text uses. */
  definitions?: string
  /** The text is still being written, so marks that are open at its end are closed. */
  isGrowing?: boolean
}

export function parseMarkdown(prepared: PreparedMarkdown, { definitions = '', isGrowing }: ParseOptions = {}): Token[] {
  const references = Object.fromEntries(
    // If a label is defined twice, the first definition counts. `fromEntries` keeps the last one, so the order is
    // reversed.
    readDefinitions(definitions)
      .reverse()
      .map(({ label, href }) => [md.utils.normalizeReference(label), { href, title: '' }]),
  )
  return md.parse(prepared.markdown, { secrets: prepared.secrets, references, isGrowing })
}
