import { syntaxTree } from '@codemirror/language'
import { EditorSelection, type ChangeSpec, type EditorState, type TransactionSpec } from '@codemirror/state'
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

interface Span {
  from: number
  to: number
}

/** The words between the marks of a span. */
const innerOf = ({ firstChild, lastChild, from, to }: TreeNode): Span => ({
  from: firstChild?.to ?? from,
  to: lastChild?.from ?? to,
})

function enclosing(state: EditorState, name: string): TreeNode | undefined {
  const { from, to } = state.selection.main
  for (const side of [1, -1] as const)
    for (let node: TreeNode | null = syntaxTree(state).resolveInner(from, side); node; node = node.parent) {
      const inner = innerOf(node)
      const holds = inner.from <= from && to <= inner.to
      if (node.name === name && (holds || (from < to && node.from === from && node.to === to))) return node
    }
  return undefined
}

/** An empty pair of marks around the caret. What is typed next gets the format. */
function emptyPair(state: EditorState, mark: TextMark): Span | undefined {
  const { head, empty } = state.selection.main
  if (!empty) return undefined
  const { open, close } = TEXT_MARKS[mark]
  const line = state.doc.lineAt(head)
  const before = line.text.slice(0, head - line.from)
  const after = line.text.slice(head - line.from)
  if (!before.endsWith(open) || !after.startsWith(close)) return undefined
  // Two stars mean bold, so one of them doesn't count as a mark of italic.
  const stars = Math.min(/\**$/.exec(before)![0].length, /^\**/.exec(after)![0].length)
  if (mark === 'italic' && stars % 2 === 0) return undefined
  return { from: head - open.length, to: head + close.length }
}

export const isMarkActive = (state: EditorState, mark: TextMark): boolean =>
  Boolean(enclosing(state, TEXT_MARKS[mark].node) ?? emptyPair(state, mark))

export const canMark = (state: EditorState): boolean =>
  !enclosing(state, 'InlineCode') && !enclosing(state, 'FencedCode') && !enclosing(state, 'CodeBlock')

/** An empty pair of marks around the caret, of any format. */
export function findAbandonedMarks(state: EditorState): Span | undefined {
  for (const mark of Object.keys(TEXT_MARKS) as TextMark[]) {
    const pair = emptyPair(state, mark)
    if (pair) return pair
  }
  return undefined
}

export function toggleMark(state: EditorState, mark: TextMark): TransactionSpec {
  const { node: name, open, close } = TEXT_MARKS[mark]
  const { from, to, empty, head } = state.selection.main
  const unused = emptyPair(state, mark)
  if (unused) return { changes: unused }
  const node = enclosing(state, name)
  // At the end of formatted text, the caret moves behind the marks, so that typing continues without the format.
  if (node && empty && innerOf(node).to === head) return { selection: { anchor: node.to } }
  if (node) return { changes: marksOf(node) }
  if (empty) return { changes: { from, insert: open + close }, selection: { anchor: from + open.length } }

  const changes: ChangeSpec[] = []
  const spans = linesWithin(state, { from, to })
  syntaxTree(state).iterate({
    from,
    to,
    enter: (inner) => {
      if (inner.name === name) changes.push(...marksOf(inner.node))
    },
  })
  for (const span of spans) changes.push({ from: span.from, insert: open }, { from: span.to, insert: close })
  const set = state.changes(changes)
  const first = spans[0]
  const last = spans[spans.length - 1]
  if (!first || !last) return {}
  return {
    changes: set,
    selection: EditorSelection.range(set.mapPos(first.from, 1), set.mapPos(last.to, -1)),
  }
}

const marksOf = ({ firstChild, lastChild }: TreeNode): Span[] =>
  [firstChild, lastChild].flatMap((mark) => (mark ? [{ from: mark.from, to: mark.to }] : []))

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
