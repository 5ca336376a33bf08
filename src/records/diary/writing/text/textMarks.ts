import { syntaxTree } from '@codemirror/language'
import {
  EditorSelection,
  type ChangeSet,
  type ChangeSpec,
  type EditorState,
  type Transaction,
  type TransactionSpec,
} from '@codemirror/state'
import type { TreeNode } from './diaryLanguage'

/** The text formats, each with the marks that are written before and after the words. */
export const TEXT_MARKS = {
  bold: { node: 'StrongEmphasis', open: '**', close: '**' },
  italic: { node: 'Emphasis', open: '*', close: '*' },
  underline: { node: 'Underline', open: '<u>', close: '</u>' },
  strike: { node: 'Strikethrough', open: '~~', close: '~~' },
  highlight: { node: 'Highlight', open: '==', close: '==' },
} as const

export type TextMark = keyof typeof TEXT_MARKS

const FORMAT_NODES: readonly string[] = Object.values(TEXT_MARKS).map(({ node }) => node)

export interface Span {
  from: number
  to: number
}

/** The words between the marks of a span. */
export const innerOf = ({ firstChild, lastChild, from, to }: TreeNode): Span => ({
  from: firstChild?.to ?? from,
  to: lastChild?.from ?? to,
})

function enclosing(state: EditorState, name: string, span: Span = state.selection.main): TreeNode | undefined {
  const { from, to } = span
  for (const side of [1, -1] as const)
    for (let node: TreeNode | null = syntaxTree(state).resolveInner(from, side); node; node = node.parent) {
      // A selection may include the marks, but a caret before or after them is not in the formatted text.
      const held = from < to ? node : innerOf(node)
      if (node.name === name && held.from <= from && to <= held.to) return node
    }
  return undefined
}

/** The formatted texts around the caret or the selection. Empty if one of the selected lines doesn't have the format. */
function formattedTexts(state: EditorState, name: string): TreeNode[] {
  const { main } = state.selection
  const nodes = (main.empty ? [main] : linesWithin(state, main)).map((span) => enclosing(state, name, span))
  return nodes.every((node) => node !== undefined) ? nodes : []
}

const ALL_MARKS = Object.keys(TEXT_MARKS) as TextMark[]

export const markOf = ({ name }: TreeNode): TextMark | undefined =>
  ALL_MARKS.find((mark) => TEXT_MARKS[mark].node === name)

/** The number of characters in the caret's line that are shown as text, and not hidden as marks. */
function countText(state: EditorState): number {
  const { from, to, length } = state.doc.lineAt(state.selection.main.head)
  let count = length
  syntaxTree(state).iterate({
    from,
    to,
    enter: (node) => {
      if (node.name.endsWith('Mark')) count -= node.to - node.from
    },
  })
  return count
}

/** The empty pairs of marks around the caret, from the inside out. What is typed next gets their formats. */
function emptyPairs(state: EditorState): { mark: TextMark; changes: Span[] }[] {
  const { head, empty } = state.selection.main
  const line = state.doc.lineAt(head)
  const pairs: ReturnType<typeof emptyPairs> = []
  let from = head
  let to = head
  let isEmpty = 0
  let fewest = Infinity
  while (empty) {
    // Two stars mean bold, which comes first in the list, so one of them doesn't count as a mark of italic.
    const mark = ALL_MARKS.find((each) => {
      const { open, close } = TEXT_MARKS[each]
      return state.sliceDoc(line.from, from).endsWith(open) && state.sliceDoc(to, line.to).startsWith(close)
    })
    if (!mark) break
    if (!pairs.length) fewest = countText(state)
    const outer = { from: from - TEXT_MARKS[mark].open.length, to: to + TEXT_MARKS[mark].close.length }
    const changes = [
      { from: outer.from, to: from },
      { from: to, to: outer.to },
    ]
    pairs.push({ mark, changes })
    ;({ from, to } = outer)
    // In `**bold *italic*|**`, the marks beside the caret belong to words. Without them, other marks would become text.
    const count = countText(state.update({ changes: outer }).state)
    if (count <= fewest) [fewest, isEmpty] = [count, pairs.length]
  }
  return pairs.slice(0, isEmpty)
}

const MARKS = '(?:\\*|~~|==|</?u>)+'
const BLANKS_WITHIN = new RegExp(`(\\s+)$|(${MARKS})$`)
const BLANKS_BEHIND = new RegExp(`^(\\s+)|^(${MARKS})`)

/**
 * Blanks at the caret that end or begin a formatted text, as in `**Day |**`. Marks must touch the words, so this moves the
 * blanks, and the caret with them, to the other side of the marks. `words` is the end of the words beside the caret.
 */
export function moveLooseBlanks(state: EditorState): { moved: Transaction; words: number } | undefined {
  const { head, empty } = state.selection.main
  const line = state.doc.lineAt(head)
  const [, blanksBefore = '', marksBefore = ''] = BLANKS_WITHIN.exec(state.sliceDoc(line.from, head)) ?? []
  const [, blanksAfter = '', marksAfter = ''] = BLANKS_BEHIND.exec(state.sliceDoc(head, line.to)) ?? []
  if (!empty || !(blanksBefore && marksAfter) === !(marksBefore && blanksAfter)) return undefined
  const from = head - (blanksBefore || marksBefore).length
  const to = head + (blanksAfter || marksAfter).length
  const changes = blanksBefore
    ? [
        { from, to: head },
        { from: to, insert: blanksBefore },
      ]
    : [
        { from, insert: blanksAfter },
        { from: head, to },
      ]
  const moved = state.update({ changes, selection: { anchor: blanksBefore ? to : from } })
  return countText(moved.state) < countText(state) ? { moved, words: blanksBefore ? from : to } : undefined
}

/** When the caret leaves its place, unused marks are removed, and blanks no longer stand between words and their mark. */
export function tidyMarks(state: EditorState): ChangeSet | undefined {
  const unused = findAbandonedMarks(state)
  const without = state.update({ changes: unused })
  const loose = moveLooseBlanks(without.state)
  return loose ? without.changes.compose(loose.moved.changes) : unused && without.changes
}

export function isMarkActive(state: EditorState, mark: TextMark): boolean {
  const { node } = TEXT_MARKS[mark]
  const loose = moveLooseBlanks(state)
  if (loose) return !!enclosing(loose.moved.state, node, { from: loose.words, to: loose.words })
  return formattedTexts(state, node).length > 0 || emptyPairs(state).some((pair) => pair.mark === mark)
}

export const canMark = (state: EditorState): boolean =>
  !enclosing(state, 'InlineCode') && !enclosing(state, 'FencedCode') && !enclosing(state, 'CodeBlock')

/** All empty pairs of marks around the caret. */
export function findAbandonedMarks(state: EditorState): Span | undefined {
  const outermost = emptyPairs(state).at(-1)?.changes
  return outermost && { from: outermost[0]!.from, to: outermost[1]!.to }
}

export function toggleMark(state: EditorState, mark: TextMark): TransactionSpec {
  const { node: name, open, close } = TEXT_MARKS[mark]
  const { from, to, empty, head } = state.selection.main
  const unused = emptyPairs(state).find((pair) => pair.mark === mark)
  if (unused) return { changes: unused.changes }
  const loose = isMarkActive(state, mark) && moveLooseBlanks(state)
  if (loose) return { changes: loose.moved.changes, selection: loose.moved.newSelection }
  const nodes = formattedTexts(state, name)
  // At the end of formatted text, the caret moves behind the marks, so that typing continues without the format.
  if (nodes[0] && empty && innerOf(nodes[0]).to === head) return { selection: { anchor: nodes[0].to } }
  if (nodes.length) return { changes: nodes.flatMap(marksOf) }
  if (empty) return beginText(state, mark)

  const changes: ChangeSpec[] = []
  // Text that already has the format, and is partly selected or next to the selection, gets common marks with it.
  const joined = { from, to }
  syntaxTree(state).iterate({
    from,
    to,
    enter: ({ name: found, node }) => {
      if (found !== name) return
      changes.push(...marksOf(node))
      joined.from = Math.min(joined.from, node.from)
      joined.to = Math.max(joined.to, node.to)
    },
  })
  for (const span of linesWithin(state, joined).flatMap((line) => fitBetweenMarks(state, line, name)))
    changes.push({ from: span.from, insert: open }, { from: span.to, insert: close })
  const set = state.changes(changes)
  const selected = linesWithin(state, { from, to })
  const first = selected[0]
  const last = selected[selected.length - 1]
  if (!first || !last) return {}
  return {
    changes: set,
    selection: EditorSelection.range(set.mapPos(first.from, 1), set.mapPos(last.to, -1)),
  }
}

/** What is typed next gets the format. If the words beside the caret already have it, the caret moves between their marks. */
function beginText(state: EditorState, mark: TextMark): TransactionSpec {
  const { head } = state.selection.main
  const { node: name, open, close } = TEXT_MARKS[mark]
  for (const side of [-1, 1] as const)
    for (let node: TreeNode | null = syntaxTree(state).resolveInner(head, side); node; node = node.parent)
      if (node.name === name) return { selection: { anchor: side < 0 ? innerOf(node).to : innerOf(node).from } }
  // As in `fitBetweenMarks`, stars must touch the words.
  const around = (mark === 'underline' && findAbandonedMarks(state)) || { from: head, to: head }
  const changes = [
    { from: around.from, insert: open },
    { from: around.to, insert: close },
  ]
  return { changes, selection: { anchor: head + open.length } }
}

const marksOf = ({ firstChild, lastChild }: TreeNode): Span[] =>
  [firstChild, lastChild].flatMap((mark) => (mark ? [{ from: mark.from, to: mark.to }] : []))

/**
 * Adapts a span to the other formats in it, because marks that cross each other would be shown as text. If the span has
 * all words of a format, it encloses the format's marks too. If it has only some of them, it is divided.
 */
function fitBetweenMarks(state: EditorState, span: Span, name: string): Span[] {
  let parts: Span[] | undefined
  syntaxTree(state).iterate({
    ...span,
    enter: ({ name: found, node }) => {
      if (parts || found === name || !FORMAT_NODES.includes(found)) return
      const { from, to } = node
      const inner = innerOf(node)
      const isApart = span.to <= from || to <= span.from
      const isAround = span.from <= from && to <= span.to
      const hasAllWords = span.from <= inner.from && inner.to <= span.to
      // Stars must touch the words: in `5**<u>km</u>**` they would be text.
      const isWithin = inner.from <= span.from && span.to <= inner.to && !(hasAllWords && name === 'Underline')
      if (isApart || isAround || isWithin) return
      parts = hasAllWords
        ? [{ from: Math.min(span.from, from), to: Math.max(span.to, to) }]
        : [
            { from: span.from, to: from },
            { from: Math.max(span.from, inner.from), to: Math.min(span.to, inner.to) },
            { from: to, to: span.to },
          ]
    },
  })
  if (!parts) return [span]
  const filled = parts.filter(({ from, to }) => from < to).flatMap((part) => linesWithin(state, part))
  return filled.flatMap((part) => fitBetweenMarks(state, part, name))
}

const LINE_START = /^\s*(?:(?:[-+*]|\d+\.|#{1,6}|>)\s+)*/

/** Splits a selection into its lines, without spaces at their ends: marks can't span lines, and must touch the text. */
function linesWithin({ doc }: EditorState, { from, to }: Span): Span[] {
  const spans: Span[] = []
  for (let at = doc.lineAt(from); ; at = doc.line(at.number + 1)) {
    const start = Math.max(from, at.from + LINE_START.exec(at.text)![0].length)
    const text = doc.sliceString(Math.min(start, to), Math.min(to, at.to))
    if (text.trim()) {
      const begin = start + text.length - text.trimStart().length
      spans.push({ from: begin, to: begin + text.trim().length })
    }
    if (at.to >= to) return spans
  }
}
