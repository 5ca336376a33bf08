import type { EditorState, TransactionSpec } from '@codemirror/state'
import { writtenLine } from './textMarks'

export type ListKind = 'bullet' | 'ordered'

const NEW_MARKERS: Record<ListKind, string> = { bullet: '- ', ordered: '1. ' }
const MARKER = /^( *)([-+*]|\d+\.)( +)/

interface ListMarker {
  kind: ListKind
  from: number
  to: number
}

/** The list marker of the caret's line; none while text is selected. */
export function findListMarker({ doc, selection }: EditorState): ListMarker | undefined {
  if (!selection.main.empty) return undefined
  const line = doc.lineAt(selection.main.head)
  const found = MARKER.exec(line.text)
  if (!found) return undefined
  const kind = found[2]!.length === 1 ? 'bullet' : 'ordered'
  return { kind, from: line.from, to: line.from + found[0].length }
}

export function toggleList(state: EditorState, kind: ListKind): TransactionSpec {
  const { main } = state.selection
  if (!main.empty) return {}
  const marker = findListMarker(state)
  if (marker) {
    const { from, to } = marker
    return { changes: { from, to, insert: marker.kind === kind ? '' : NEW_MARKERS[kind] } }
  }
  const insert = NEW_MARKERS[kind]
  return {
    changes: { from: state.doc.lineAt(main.head).from, insert },
    selection: { anchor: main.head + insert.length },
  }
}

/** Backspace at the beginning of a list item, heading or quote makes it plain text. */
export function dropLineMark(state: EditorState): TransactionSpec | undefined {
  const { head, empty } = state.selection.main
  const { from } = state.doc.lineAt(head)
  const isMark = /^\s*(?:[-+*]|\d+\.|#{1,6}|>)\s+(?:\[[ xX]\]\s+)?$/.test(state.sliceDoc(from, head))
  return empty && isMark ? { changes: { from, to: head } } : undefined
}

/** Enter continues a list or quote. On an empty item it ends the list. */
export function breakLine(state: EditorState): TransactionSpec {
  const { main } = state.selection
  const line = state.doc.lineAt(main.from)
  const found = /^(\s*)(?:([-+*]|\d+(?=\.)|>)(\.?\s+)(\[[ xX]\] )?)/.exec(line.text)
  if (!found || main.to > line.to || main.from < line.from + found[0].length)
    return { ...state.replaceSelection('\n'), userEvent: 'input' }
  const [start, indent, mark = '', blank = '', box] = found
  if (writtenLine(state, line) === start)
    // Without an empty line, the next text would still belong to the last item.
    return {
      changes: { from: line.from, to: line.to, insert: '\n' },
      selection: { anchor: line.from + 1 },
      userEvent: 'input',
    }
  const next = /\d/.test(mark) ? String(Number(mark) + 1) : mark
  return { ...state.replaceSelection(`\n${indent}${next}${blank}${box ? '[ ] ' : ''}`), userEvent: 'input' }
}
