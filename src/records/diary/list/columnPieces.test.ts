import { cutColumn } from './columnPieces'

const column = Array.from('abcdefgh', (id) => ({ id, content: '海', tags: [], images: [] }))
const heights = new Map(column.map(({ id }) => [id, 100]))
const view = { columnWidth: 200, rem: 16, heights }

test.each([
  ['from the top', { from: -1000, to: 150 }, [], ['a', 'b', 600]],
  ['in the middle', { from: 250, to: 400 }, [], [200, 'c', 'd', 400]],
  ['and a card that is wanted elsewhere', { from: 0, to: 100 }, ['g', null], ['a', 500, 'g', 100]],
  ['beyond the end', { from: 2000, to: 3000 }, [], [800]],
])('only cards in view are rendered, and spacers replace the others: %s', (_, reach, wantedIds, pieces) => {
  const cut = cutColumn(column, { ...view, ...reach }, wantedIds)
  expect(cut.map((piece) => (typeof piece === 'number' ? piece : piece.id))).toEqual(pieces)
})
