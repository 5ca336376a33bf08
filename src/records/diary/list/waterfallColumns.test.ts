/*
 * Checks the layout estimates of the diary list with plain numbers, without rendering any card.
 */
import {
  coverAspectRatio,
  diaryExcerpt,
  distributeWaterfallColumns,
  textCoverMinHeight,
  waterfallColumnCount,
} from './waterfallColumns'

const diary = (id: string, fields = {}) => ({ id, content: '海', tags: [], images: [], ...fields })

// The limit follows from (width + 12) / 232: 683 gives 2.99 and so two columns, 684 gives exactly
// 3.
test.each([
  [683, 2],
  [684, 3],
  [2000, 3],
  [0, 2],
  [NaN, 2],
])('a list of %d px has %d columns', (width, columns) => {
  expect(waterfallColumnCount(width)).toBe(columns)
})

test('diaries are placed from left to right, and beside a tall photo the other column gets more of them', () => {
  const ids = (columns: { id: string }[][]) => columns.map((column) => column.map(({ id }) => id).join(''))
  const diaries = Array.from('123456', (id) => diary(id))
  expect(ids(distributeWaterfallColumns(diaries, 3))).toEqual(['14', '25', '36'])
  // The ratio 0.1 is raised to 0.62, so this card counts about 351 px and a text card 110. Cards 2
  // to 5 go to the second column, as 330 is still less than 351; at 440 it is the taller one, and
  // card 6 goes to the first.
  diaries[0] = diary('1', { images: [{ id: 'a', url: '', width: 100, height: 1000 }] })
  expect(ids(distributeWaterfallColumns(diaries, 2))).toEqual(['16', '2345'])
})

test('a cover has its size before the picture loads, and an excerpt as many lines as it needs', () => {
  expect([
    coverAspectRatio({ width: 100, height: 1000 }),
    coverAspectRatio({}),
    coverAspectRatio({ width: 3, height: 0 }),
  ]).toEqual([0.62, 1, 1])
  // 30 characters need 3 lines: 26 + 21 × 3 = 89. An empty text still counts as 2 lines: 68.
  expect([textCoverMinHeight('字'.repeat(30)), textCoverMinHeight('')]).toEqual([89, 68])
  expect(diaryExcerpt({ content: '## 海边\n\n**风很大**，\n- 走了很久' })).toBe('海边 风很大， 走了很久')
})
