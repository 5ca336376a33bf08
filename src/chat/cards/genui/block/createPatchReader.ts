import { applySpecStreamPatch, parseSpecStreamLine } from '@json-render/core'
import type { UiBlockSpec } from '@/chat/engine/types'

/** Follows a block that is being built. Each line is applied once: a long block would take seconds otherwise. */
export function createPatchReader(): (lines: readonly string[]) => UiBlockSpec {
  let spec: UiBlockSpec = {}
  let read: readonly string[] = []
  return (lines) => {
    if (lines.length < read.length || lines[read.length - 1] !== read.at(-1)) {
      spec = {}
      read = []
    }
    if (lines.length > read.length) {
      // Another object tells React that something has changed; what it holds is the same.
      spec = { ...spec }
      for (const line of lines.slice(read.length)) apply(spec, line)
    }
    read = lines
    return spec
  }
}

/** A line that cannot be applied costs only what it would have brought. */
function apply(spec: UiBlockSpec, line: string): void {
  try {
    const patch = parseSpecStreamLine(line)
    if (patch) applySpecStreamPatch(spec, patch)
  } catch {
    // The next lines may well fit.
  }
}
