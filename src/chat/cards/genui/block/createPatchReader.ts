import { applySpecStreamPatch, parseSpecStreamLine } from '@json-render/core'
import type { UiBlockSpec } from '@/chat/engine/types'

/**
 * Builds the spec of a streaming block from its lines. Each line is applied only once; otherwise a long block would
 * take seconds.
 */
export function createPatchReader(): (lines: readonly string[]) => UiBlockSpec {
  let spec: UiBlockSpec = {}
  let read: readonly string[] = []
  return (lines) => {
    if (lines.length < read.length || lines[read.length - 1] !== read.at(-1)) {
      spec = {}
      read = []
    }
    if (lines.length > read.length) {
      // React notices the change only if `spec` is a new object.
      spec = { ...spec }
      for (const line of lines.slice(read.length)) apply(spec, line)
    }
    read = lines
    return spec
  }
}

/** Applies one line. A line that can't be applied is skipped. */
function apply(spec: UiBlockSpec, line: string): void {
  try {
    const patch = parseSpecStreamLine(line)
    if (patch) applySpecStreamPatch(spec, patch)
  } catch {
    // Skips this line, because the next ones may be valid.
  }
}
