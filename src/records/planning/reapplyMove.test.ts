import { reapplyMove } from './reapplyMove'

test.each([
  ['the order that another device has made since stays', 'dcba', 'bacd', 'a', 'dcba'],
  ['moved to the top', 'abcd', 'dabc', 'd', 'dabc'],
  ['the item before it is gone', 'acd', 'abdc', 'd', 'adc'],
  ['there are new items', 'nabc', 'bac', 'a', 'nbac'],
])('%s', (_, now, dropped, moved, expected) => {
  expect(reapplyMove(now.split(''), dropped.split(''), moved).join('')).toBe(expected)
})
