import { readAccountName } from './phone'

test.each([
  ['+86 138-1234 5678', '13812345678'],
  ['１３８ 1234 5678', '13812345678'],
  ['Lan Xi ', 'Lan Xi'],
])('"%s" means %s', (typed, meant) => expect(readAccountName(typed)).toBe(meant))
