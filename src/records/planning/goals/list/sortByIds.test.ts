import { sortByIds } from './sortByIds'

test('goals created elsewhere come first, deleted ones are gone, the others keep the order that the user gave them', () => {
  const loaded = ['new', 'a', 'b', 'c', 'newer'].map((id) => ({ id }))
  expect(sortByIds(loaded, ['c', 'gone', 'a', 'b']).map(({ id }) => id)).toEqual(['new', 'newer', 'c', 'a', 'b'])
})
