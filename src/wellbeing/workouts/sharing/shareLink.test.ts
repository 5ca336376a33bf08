/*
 * Covers whole links, partial links and bare tokens, a malformed percent escape that comes back
 * undecoded, and blank text that gives an empty token.
 */
import { extractShareToken } from './shareLink'

test.each([
  ['https://a.example/workout/share?token=k9', 'k9'],
  ['https://a.example/x?x=1&token=t2&y=2', 't2'],
  ['看看这个 https://a.example/workout/share?token=a%20b 很好', 'a b'],
  ['/workout/share?token=k9', 'k9'],
  ['token=k9', 'k9'],
  [' k9 ', 'k9'],
  ['https://a.example/?token=%E0%A4%A', '%E0%A4%A'],
  ['   ', ''],
])('%s', (pasted, token) => expect(extractShareToken(pasted)).toBe(token))
