import type { EditorState, TransactionSpec } from '@codemirror/state'
import { breakBetweenMarks, findAbandonedMarks } from './textMarks'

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

/**
 * Enter continues a list or quote, and the formats of the text. On an empty item it ends the list. Returns undefined where
 * a plain line break is enough.
 */
export function breakLine(state: EditorState): TransactionSpec | undefined {
  const { main } = state.selection
  const line = state.doc.lineAt(main.from)
  const { at, close, open } = breakBetweenMarks(state)
  const insertBreak = (marker = '') => {
    const insert = `${close}\n${marker}${open}`
    return {
      changes: { from: at, to: at + main.to - main.from, insert },
      selection: { anchor: main.from + insert.length },
    }
  }
  const found = /^(\s*)(?:([-+*]|\d+(?=\.)|>)(\.?\s+)(\[[ xX]\] )?)/.exec(line.text)
  if (!found || main.to > line.to || main.from < line.from + found[0].length)
    return close || at < main.from ? insertBreak() : undefined
  const [start, indent, mark = '', blank = '', box] = found
  const unused = findAbandonedMarks(state)
  if (line.text.length === start.length + (unused ? unused.to - unused.from : 0))
    // Without an empty line, the next text would still belong to the last item.
    return { changes: { from: line.from, to: line.to, insert: '\n' }, selection: { anchor: line.from + 1 } }
  const next = /\d/.test(mark) ? String(Number(mark) + 1) : mark
  return insertBreak(`${indent}${next}${blank}${box ? '[ ] ' : ''}`)
}
