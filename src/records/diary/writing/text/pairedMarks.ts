import { EditorState, type Transaction } from '@codemirror/state'
import { diaryLanguage } from './diaryLanguage'
import { ALL_MARKS, type TextMark } from './formattedText'
import { formatsAt, linesAround, readLetters, writeMarks, type PlacedLetter } from './textMarks'

/** Reads typed or pasted text, which may contain marks itself. */
function readInserted(text: string): PlacedLetter[] {
  // The character before the text keeps a typed `-` from being read as a list.
  const state = EditorState.create({ doc: `字${text}`, extensions: diaryLanguage })
  return readLetters(state, 1, state.doc.length).map((letter) => ({ ...letter, at: letter.at - 1 }))
}

/** The changed lines as they should be after an edit: the letters that were kept, the new ones, and the caret. */
function lettersAfter({ startState, changes, newSelection }: Transaction) {
  const { from: selected, empty } = startState.selection.main
  // New words get the formats of the first character that they replace, or else those at the caret.
  const formats = formatsAt(startState, empty ? selected : selected + 1)
  const letters: PlacedLetter[] = []
  const keep = (from: number, to: number) => {
    for (const letter of readLetters(startState, from, to))
      letters.push({ ...letter, at: changes.mapPos(letter.at, 1) })
  }
  let start = -1
  let read = 0
  changes.iterChanges((from, to, newFrom, newTo, text) => {
    if (start < 0) start = read = linesAround(startState, from).from
    keep(read, from)
    for (const letter of readInserted(text.toString()))
      letters.push({
        ...letter,
        at: newFrom + letter.at,
        formats: text.lines > 1 ? letter.formats : [...letter.formats, ...formats],
      })
    if (newTo === newSelection.main.to) letters.push({ text: '', at: newTo, formats })
    read = to
  })
  const { to } = linesAround(startState, read)
  keep(read, to)
  return { letters, start, end: changes.mapPos(to, 1) }
}

/** Keeps marks in pairs when the user types, deletes or pastes text, or breaks a line. */
export const pairedMarks = EditorState.transactionFilter.of((transaction) => {
  const isEdit = ['input', 'delete', 'move'].some((event) => transaction.isUserEvent(event))
  // While an input method composes a word, the text around it must not change. Only the first letter of the word may
  // replace selected text, so the marks are only checked then.
  const isComposing = transaction.isUserEvent('input.type.compose') && transaction.startState.selection.main.empty
  if (!transaction.docChanged || !isEdit || isComposing) return transaction

  const { letters, start, end } = lettersAfter(transaction)
  const caret = letters.findIndex(({ text }) => !text)
  if (caret < 0) return transaction
  // A mark that has lost its pair is read as a letter. If no mark has, all stay as the user wrote them.
  const isPaired = readLetters(transaction.state, start, end).length === letters.length - 1
  const hasBreak = letters.some(({ text }) => text === '\n')
  if (isPaired && !hasBreak) return transaction

  // If two bold texts have been joined, the caret is in the middle of bold text.
  const isAround = (mark: TextMark) => [caret - 1, caret + 1].every((at) => letters[at]?.formats.includes(mark))
  letters[caret] = { ...letters[caret]!, formats: [...letters[caret]!.formats, ...ALL_MARKS.filter(isAround)] }
  const { changes, places } = writeMarks(transaction.state, start, end, letters)
  return [transaction, { changes, selection: { anchor: places[caret]! }, sequential: true }]
})
