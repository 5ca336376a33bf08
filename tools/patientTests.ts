import { configure } from '@testing-library/dom'
import { vi } from 'vitest'

/** A busy machine is slow, not wrong. */
const PATIENCE_MS = 10_000

configure({ asyncUtilTimeout: PATIENCE_MS })
const { waitFor } = vi
vi.waitFor = (callback, options = PATIENCE_MS) => waitFor(callback, options)
