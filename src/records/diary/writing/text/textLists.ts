import type { EditorState, TransactionSpec } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'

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

/** Enter continues a list or quote. On an empty item it ends the list. */
export function continueList(view: EditorView): boolean {
  const { state } = view
  const { main } = state.selection
  const line = state.doc.lineAt(main.from)
  const found = /^(\s*)(?:([-+*]|\d+(?=\.)|>)(\.?\s+)(\[[ xX]\] )?)/.exec(line.text)
  if (!found || main.to > line.to || main.from < line.from + found[0].length) return false
  const [start, indent, mark = '', blank = '', box] = found
  if (line.text.length === start.length) {
    // Without an empty line, the next text would still belong to the last item.
    const changes = { from: line.from, to: line.to, insert: '\n' }
    view.dispatch({ changes, selection: { anchor: line.from + 1 }, scrollIntoView: true, userEvent: 'input' })
    return true
  }
  const next = /\d/.test(mark) ? String(Number(mark) + 1) : mark
  const insert = `\n${indent}${next}${blank}${box ? '[ ] ' : ''}`
  view.dispatch({
    changes: { from: main.from, to: main.to, insert },
    selection: { anchor: main.from + insert.length },
    scrollIntoView: true,
    userEvent: 'input',
  })
  return true
}
