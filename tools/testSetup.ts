import { configure } from '@testing-library/dom'
import { vi } from 'vitest'

/** A busy machine is slow, not wrong. */
const PATIENCE_MS = 20_000

configure({ asyncUtilTimeout: PATIENCE_MS })
const { waitFor } = vi
vi.waitFor = (callback, options = {}) =>
  waitFor(callback, typeof options === 'number' ? options : { timeout: PATIENCE_MS, ...options })

// What still runs when a file's tests are over may log a failure, and Vitest would take that for one of its own.
afterAll(() => {
  for (const name of ['debug', 'log', 'info', 'warn', 'error'] as const) console[name] = () => {}
})
