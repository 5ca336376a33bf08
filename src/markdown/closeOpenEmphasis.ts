import type { StateCore, StateInline, Token } from 'markdown-it'

interface GrowingEnv {
  isGrowing?: boolean
  lastWords?: Token[] | null
}

/** The inline token at the very end of a text; undefined if the text ends with code or a horizontal rule. */
export function lastInline(tokens: readonly Token[]): Token | undefined {
  let at = tokens.length - 1
  // Empty cells, with which the parser fills up a table's row, are skipped.
  const isPassed = ({ type, nesting, content }: Token) =>
    nesting === -1 || type === 'td_open' || (type === 'inline' && !content)
  while (at >= 0 && isPassed(tokens[at]!)) at--
  return tokens[at]?.type === 'inline' ? tokens[at] : undefined
}

/**
 * Remembers the inline token at the end of a growing text. If a closing mark hasn't arrived yet, this is
 * the token that lacks it.
 */
export function findLastWords({ env, tokens }: StateCore): void {
  const growing = env as GrowingEnv
  if (growing.isGrowing) growing.lastWords = lastInline(tokens)?.children
}

export const isLastWords = ({ env, tokens }: StateInline): boolean => (env as GrowingEnv).lastWords === tokens

const TAGS: Record<string, string> = { '*': 'em', _: 'em', '**': 'strong', __: 'strong', '~~': 's' }

/** If emphasis at the end of a growing text has no closing mark yet, this closes it. */
export function closeOpenEmphasis(state: StateInline): void {
  if (!isLastWords(state)) return
  const { tokens, delimiters, Token: NewToken } = state
  const isOpen = new Set(delimiters.filter(({ open, end }) => open && end < 0).map(({ token }) => token))
  const closing: Token[] = []
  let depth = 0
  for (let at = 0; at < tokens.length; at++) {
    const token = tokens[at]!
    depth += token.nesting
    // Inside emphasis that has a closing mark, an unclosed mark is plain text.
    if (depth > 0 || !isOpen.has(at) || token.type !== 'text') continue
    const next = tokens[at + 1]
    const isDouble =
      next !== undefined && isOpen.has(at + 1) && next.content === token.content && token.content !== '~~'
    const markup = isDouble ? token.content.repeat(2) : token.content
    const tag = TAGS[markup]
    // In "2*3" the star is plain text.
    if (!tag || (tag === 'em' && /\w$/.test(tokens[at - 1]?.content ?? ''))) continue
    Object.assign(token, { type: `${tag}_open`, tag, nesting: 1, markup, content: '' })
    if (isDouble) next.content = ''
    closing.unshift(Object.assign(new NewToken(`${tag}_close`, tag, -1), { markup }))
    if (isDouble) at += 1
  }
  tokens.push(...closing)
}
