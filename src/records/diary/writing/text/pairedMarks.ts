import { syntaxTree } from '@codemirror/language'
import { ChangeSet, EditorState, type ChangeSpec, type Transaction } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import type { TreeNode } from './diaryLanguage'
import { findAbandonedMarks, innerOf, markOf, TEXT_MARKS, type Span } from './textMarks'

interface Format extends Span {
  open: string
  close: string
  inner: Span
  /** Set if the formatted text ends or begins at the change. This is its mark there, which stays in the text. */
  mark?: Span
}

/** The formats before or after a position, from the outside in. */
function formatsBeside(state: EditorState, at: number, side: -1 | 1): Format[] {
  const found: Format[] = []
  for (let node: TreeNode | null = syntaxTree(state).resolveInner(at, side); node; node = node.parent) {
    const name = markOf(node)
    if (!name) continue
    const { from, to } = node
    const inner = innerOf(node)
    const format: Format = { ...TEXT_MARKS[name], from, to, inner }
    if (side < 0 && inner.to < at) format.mark = { from: inner.to, to }
    if (side > 0 && at < inner.from) format.mark = { from, to: inner.from }
    found.unshift(format)
  }
  return found
}

/** Blanks that are typed before the first formatted word. They have to stand before its marks. */
function typedBlanks({ startState, changes }: Transaction): ChangeSpec | undefined {
  let blanks: { from: number; insert: string } | undefined
  changes.iterChanges((from, to, _start, _end, text) => {
    const insert = text.toString()
    if (from !== to || !/^[^\S\n]+$/.test(insert)) return
    let edge = findAbandonedMarks(startState)?.from ?? from
    for (const format of formatsBeside(startState, edge, -1).reverse())
      if (!format.mark && format.inner.from === edge) edge = format.from
    if (edge < from) blanks = { from: edge, insert }
  })
  return blanks
}

/**
 * Keeps the marks of formats in pairs when the user deletes, replaces or breaks text. Otherwise, deleting text across
 * the end of bold words would leave stars.
 */
export const pairedMarks = EditorState.transactionFilter.of((transaction) => {
  const isEdit = ['input', 'delete', 'move'].some((event) => transaction.isUserEvent(event))
  if (!isEdit || transaction.isUserEvent('input.type.compose')) return transaction
  const { startState, newDoc, newSelection } = transaction
  const blanks = typedBlanks(transaction)
  if (blanks) return { changes: blanks, scrollIntoView: true, userEvent: 'input.type' }
  const repairs: ChangeSpec[] = []
  let caret: { at: number; marks: string } | undefined
  transaction.changes.iterChanges((from, to, start, end, { lines, length }) => {
    const isBroken = lines > 1
    if (from === to && !isBroken) return
    const remove = (mark: Span | undefined, shift: number) => {
      if (mark) repairs.push({ from: mark.from + shift, to: mark.to + shift })
    }
    const isNear = ({ mark }: Format) => !mark || !length
    const left = formatsBeside(startState, from, -1).filter(isNear)
    const right = formatsBeside(startState, to, 1).filter(isNear)
    // Formats that both sides have simply continue.
    while (!isBroken && left[0] && left[0].open === right[0]?.open) {
      remove(left.shift()!.mark, 0)
      remove(right.shift()!.mark, end - to)
    }
    let close = ''
    let edge = from
    for (const format of left.filter(({ mark }) => !mark).reverse())
      // Without words before the line break, the format begins only behind it.
      if (isBroken && format.inner.from === edge) remove({ from: (edge = format.from), to: format.inner.from }, 0)
      else close += format.close
    let open = ''
    edge = to
    for (const format of right.filter(({ mark }) => !mark).reverse())
      if (format.inner.to === edge && from <= format.from)
        remove({ from: format.inner.to, to: (edge = format.to) }, end - to)
      else open = format.open + open
    // Marks must touch the words, so blanks beside the change stay outside of them.
    const blanksBefore = /\s*$/.exec(startState.sliceDoc(startState.doc.lineAt(from).from, from))![0].length
    const blanksAfter = /^\s*/.exec(startState.sliceDoc(to, startState.doc.lineAt(to).to))![0].length
    const beginsWithMarks = startState.sliceDoc(from, from + close.length) === close
    const isBehindText = length > 0 && !isBroken && !beginsWithMarks
    if (close) repairs.push({ from: isBehindText ? end : start - blanksBefore, insert: close })
    if (open) repairs.push({ from: end + blanksAfter, insert: open })
    if (isBroken) caret = { at: end, marks: blanksAfter ? '' : open }
  })
  if (!repairs.length) return transaction
  const changes = ChangeSet.of(repairs, newDoc.length)
  const selection = caret ? { anchor: changes.mapPos(caret.at, -1) + caret.marks.length } : newSelection.map(changes)
  return [transaction, { changes, selection, sequential: true }]
})

/** Copied text has both marks of a format, or none if it has no words with it. */
export const pairedCopy = EditorView.clipboardOutputFilter.of((text, state) => {
  const { from, to } = state.selection.main
  const isCut = ({ mark, ...format }: Format) => !mark && (from <= format.from || format.to <= to)
  let copy = text
  for (const { inner, open, close } of formatsBeside(state, from, -1).filter(isCut).reverse())
    if (inner.to > from) copy = open + copy
    else if (copy.startsWith(close)) copy = copy.slice(close.length)
  for (const { inner, open, close } of formatsBeside(state, to, 1).filter(isCut).reverse())
    if (inner.from < to) copy += close
    else if (copy.endsWith(open)) copy = copy.slice(0, -open.length)
  return copy
})

/** Lets Backspace and Delete pass over marks, so that they delete the letter behind them. */
export function passMarks(state: EditorState, side: -1 | 1): number {
  let at = state.selection.main.head
  for (;;) {
    const node: TreeNode = syntaxTree(state).resolveInner(at, side)
    if (!node.name.endsWith('Mark') || !node.parent || !markOf(node.parent)) return at
    at = side < 0 ? node.from : node.to
  }
}
