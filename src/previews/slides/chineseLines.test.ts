/*
 * Splits a text at its marks to show where lines may end, then checks that joinPieces undoes such
 * cuts within one look and keeps another look apart.
 */
import { joinPieces, markLineEnds } from './chineseLines'

const pieces = (text: string) => markLineEnds(text).split('\uFEFF')

test.each([
  ['折成两行，两行', ['折', '成', '两', '行，', '两', '行']],
  ['说“好”。用 React 重写', ['说', '“好”。', '用 React 重', '写']],
  ['共3.5万元', ['共', '3.5', '万', '元']],
  ['plain words, only', ['plain words, only']],
])('the lines of %s may end between %j', (text, expected) => expect(pieces(text)).toEqual(expected))

test('what was cut only to find the end of a line is drawn in one piece', () => {
  // joinPieces compares looks by identity, so the cut pieces must share one object.
  const [plain, bold] = [{}, { bold: true }]
  const line = [...pieces('两行，')].flatMap((text) => [
    { text, runProps: plain },
    { text: '\uFEFF', runProps: plain },
  ])
  expect(joinPieces([...line, { text: '粗', runProps: bold }])).toEqual([
    { text: '两行，', runProps: plain },
    { text: '粗', runProps: bold },
  ])
})
