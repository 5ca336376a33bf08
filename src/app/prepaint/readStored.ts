/** Reads the state of a persisted store from the storage. Invalid JSON throws, so call this within `attempt`. */
export function readStored(key: string): Record<string, unknown> {
  const record = JSON.parse(localStorage.getItem(key) ?? 'null') as { state?: Record<string, unknown> } | null
  return record?.state ?? {}
}

/** Runs a step before the first paint. If it fails, `otherwise` runs instead, and the following scripts still run. */
export function attempt(step: () => void, otherwise?: () => void): void {
  try {
    step()
  } catch {
    otherwise?.()
  }
}
