import { keepOrder } from './keepOrder'

test('goals made elsewhere appear first, deleted ones go, the others stay as they were dropped', () => {
  const loaded = ['new', 'a', 'b', 'c', 'newer'].map((id) => ({ id }))
  expect(keepOrder(loaded, ['c', 'gone', 'a', 'b']).map(({ id }) => id)).toEqual(['new', 'newer', 'c', 'a', 'b'])
})
