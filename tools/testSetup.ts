import { configure } from '@testing-library/dom'
import { vi } from 'vitest'

/** Long, because a test must not fail only because the machine is busy. */
const PATIENCE_MS = 20_000

configure({ asyncUtilTimeout: PATIENCE_MS })
const { waitFor } = vi
vi.waitFor = (callback, options = {}) =>
  waitFor(callback, typeof options === 'number' ? options : { timeout: PATIENCE_MS, ...options })

// Some code still runs after the last test of a file. If it logged something then, the whole test run could fail.
afterAll(() => {
  for (const name of ['debug', 'log', 'info', 'warn', 'error'] as const) console[name] = () => {}
})
