import { expect, it } from 'vitest'
import { formatFileSize } from './formatFileSize'

it.each([
  [-5, '0 B'],
  [Number.NaN, '0 B'],
  [Infinity, '0 B'],
  [undefined, '0 B'],
  [1023, '1023 B'],
  [1536, '1.5 KB'],
  [1_048_575, '1024.0 KB'],
  [1_048_576, '1.0 MB'],
  [1_073_741_824, '1.00 GB'],
])('%s bytes read as %s', (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text)
})
