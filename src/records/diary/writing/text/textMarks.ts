import { syntaxTree } from '@codemirror/language'
import type { ChangeSpec, EditorState, Line, TransactionSpec } from '@codemirror/state'
import type { TreeNode } from './diaryLanguage'
import { ALL_MARKS, isWord, marksBetween, TEXT_MARKS, writeMarkdown, type Letter, type TextMark } from './formattedText'

/**
 * Formatted text is always changed in the same way: the editor reads lines as letters with formats, changes the
 * letters, and writes the marks between them again. So marks are always in pairs.
 */

/**
 * An invisible letter after the caret. It is only there while the marks around the caret have no other letter, for
 * example when the user has just chosen bold. Without it, `****` could also be stars that the user has typed.
 */
export const PLACEHOLDER = '\u2060'

/** A letter, and its position in the text. The caret is a letter without text. */
export interface PlacedLetter extends Letter {
  at: number
}

export const markOf = (node: TreeNode | null): TextMark | undefined =>
  ALL_MARKS.find((mark) => TEXT_MARKS[mark].node === node?.name)

/** The node of the character before a position. */
const nodeBefore = (state: EditorState, at: number): TreeNode => syntaxTree(state).resolveInner(at, -1)

/** The formats of the character before a position. Words that are typed there get them too. */
export function formatsAt(state: EditorState, at: number, character = nodeBefore(state, at)): TextMark[] {
  const formats: TextMark[] = []
  for (let node: TreeNode | null = character; node; node = node.parent) {
    const mark = markOf(node)
    if (mark && node.firstChild!.to <= at && at <= node.lastChild!.from) formats.push(mark)
  }
  return formats
}

export function readLetters(state: EditorState, from: number, to: number): PlacedLetter[] {
  const letters: PlacedLetter[] = []
  for (let at = from; at < to; at++) {
    const text = state.sliceDoc(at, at + 1)
    const node = nodeBefore(state, at + 1)
    const isMark = node.name.endsWith('Mark') && markOf(node.parent)
    if (isMark || text === PLACEHOLDER) continue
    const isLineMark = /^(?:List|Quote|Header|Task)Mark/.test(node.name)
    letters.push({ text, at, formats: formatsAt(state, at + 1, node), isLineMark })
  }
  return letters
}

/** The lines of a range. Pasted text may have formats that span lines: then all these lines are included. */
export function linesAround(state: EditorState, from: number, to = from): { from: number; to: number } {
  const first = state.doc.lineAt(from)
  const last = state.doc.lineAt(to)
  if (formatsAt(state, first.from).length) return linesAround(state, first.from - 1, to)
  if (formatsAt(state, last.to).length) return linesAround(state, from, last.to + 1)
  return { from: first.from, to: last.to }
}

/** Returns the changes that write the marks between letters again, and the new position of each letter. */
export function writeMarks(state: EditorState, from: number, to: number, letters: readonly PlacedLetter[]) {
  const marks = marksBetween(letters)
  const caret = letters.findIndex(({ text }) => !text)
  const withoutCaret = marksBetween(letters.filter(({ text }) => text))
  // Marks that exist only because of the caret need the placeholder.
  if (caret >= 0 && marks[caret]! + marks[caret + 1]! !== withoutCaret[caret])
    marks[caret + 1] = PLACEHOLDER + marks[caret + 1]!
  const changes: ChangeSpec[] = []
  let end = from
  let shift = 0
  const places = marks.map((insert, index) => {
    const { at, text } = letters[index] ?? { at: to, text: '' }
    if (state.sliceDoc(end, at) !== insert) changes.push({ from: end, to: at, insert })
    shift += insert.length - (at - end)
    end = at + text.length
    return at + shift
  })
  return { changes, places }
}

/** The letters whose formats the toolbar shows and changes: the selected ones, or the caret. */
function chosenLetters(state: EditorState): PlacedLetter[] {
  const { from, to, empty } = state.selection.main
  return empty ? [{ text: '', at: from, formats: formatsAt(state, from) }] : readLetters(state, from, to)
}

export function activeMarks(state: EditorState): TextMark[] {
  const words = chosenLetters(state).filter(isWord)
  return ALL_MARKS.filter((mark) => words.length > 0 && words.every(({ formats }) => formats.includes(mark)))
}

/** In code, marks would be shown as text. */
export function canMark(state: EditorState): boolean {
  const { from } = state.selection.main
  const beside = [nodeBefore(state, from), syntaxTree(state).resolveInner(from, 1)]
  return !beside.every(({ name }) => name.includes('Code'))
}

export function toggleMark(state: EditorState, mark: TextMark): TransactionSpec {
  const { from, to, empty } = state.selection.main
  const chosen = chosenLetters(state)
  const words = chosen.filter(isWord)
  if (!words.length) return {}
  const lines = linesAround(state, from, to)
  const letters = [...readLetters(state, lines.from, from), ...chosen, ...readLetters(state, to, lines.to)]
  const has = (letter?: Letter) => !!letter?.formats.includes(mark)
  const isActive = words.every(has)
  const first = letters.indexOf(words[0]!)
  const last = letters.indexOf(words[words.length - 1]!)
  let start = first
  let end = last
  // At the end of formatted text, only what is typed next changes. Elsewhere in it, all of it changes.
  if (empty && isActive && has(letters[end + 1])) {
    while (has(letters[start - 1])) start--
    while (has(letters[end + 1])) end++
  }
  const changed = letters.map((letter, at) => {
    if (at < start || at > end) return letter
    const others = letter.formats.filter((format) => format !== mark)
    return { ...letter, formats: isActive ? others : [...others, mark] }
  })
  const { changes, places } = writeMarks(state, lines.from, lines.to, changed)
  return { changes, selection: { anchor: places[first]!, head: places[last]! + letters[last]!.text.length } }
}

/** A line as it is without the placeholder. */
export const writtenLine = (state: EditorState, { from, to }: Line): string =>
  writeMarkdown(readLetters(state, from, to))

/** Removes the placeholder, and the marks that have no other letter. */
export function tidyMarks(state: EditorState): ChangeSpec[] {
  const changes: ChangeSpec[] = []
  for (let number = 1; number <= state.doc.lines; number++) {
    const { from, to, text } = state.doc.line(number)
    if (text.includes(PLACEHOLDER)) changes.push(writeMarks(state, from, to, readLetters(state, from, to)).changes)
  }
  return changes
}

/** The selected text as markdown, with both marks of each format. */
export function selectedMarkdown(state: EditorState): string {
  const { from, to } = state.selection.main
  return writeMarkdown(readLetters(state, from, to))
}

/** The position of the next letter. Backspace and Delete begin there, so that they never delete a mark. */
export function findNextLetter(state: EditorState, side: -1 | 1): number {
  const { head } = state.selection.main
  const line = state.doc.lineAt(head)
  if (side > 0) return readLetters(state, head, line.to)[0]?.at ?? line.to
  const last = readLetters(state, line.from, head).at(-1)
  return last ? last.at + 1 : line.from
}
