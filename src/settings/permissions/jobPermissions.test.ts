import {
  egressLimitToMb,
  estimateEgressCredits,
  formatEgressLimitMb,
  normalizeEgressLimitBytes,
  normalizeJobPermissions,
} from './jobPermissions'

const MB = 1_048_576

test.each([
  [undefined, 200 * MB, '200 MB', 29],
  ['viel', 200 * MB, '200 MB', 29],
  [-1, 200 * MB, '200 MB', 29],
  [10 * MB, 50 * MB, '50 MB', 7],
  [123_456_789.7, 123_456_789, '118 MB', 17],
  [1024 * MB, 1024 * MB, '1 GB', 151],
  [5 * 1024 * MB, 2048 * MB, '2 GB', 301],
])('a limit stored as %s is %i bytes, shown as %s, for %i credits', (stored, bytes, text, credits) => {
  expect(normalizeEgressLimitBytes(stored)).toBe(bytes)
  expect(formatEgressLimitMb(egressLimitToMb(stored))).toBe(text)
  expect(estimateEgressCredits(bytes)).toBe(credits)
})

test('permissions are only denied by the exact value false', () => {
  const { egressMode, privacy } = normalizeJobPermissions({
    egressMode: 'closed',
    privacy: { notes: 'false', diaries: false, secrets: false },
  })
  expect(egressMode).toBe('open')
  expect(Object.keys(privacy).filter((key) => !privacy[key])).toEqual(['diaries'])
})
