import { placeAgain } from './placeAgain'

test.each([
  ['what another device has arranged since stays', 'dcba', 'bacd', 'a', 'dcba'],
  ['moved to the top', 'abcd', 'dabc', 'd', 'dabc'],
  ['the one before it is gone', 'acd', 'abdc', 'd', 'adc'],
  ['there are new ones', 'nabc', 'bac', 'a', 'nbac'],
])('%s', (_, now, dropped, moved, expected) => {
  expect(placeAgain(now.split(''), dropped.split(''), moved).join('')).toBe(expected)
})
