/** The state of a persisted store as it lies in storage; junk counts as nothing. */
export function readStored(key: string): Record<string, unknown> {
  const record = JSON.parse(localStorage.getItem(key) ?? 'null') as { state?: Record<string, unknown> } | null
  return record?.state ?? {}
}

/** A script that fails leaves the page to its stylesheet: it must never stop the ones after it. */
export function attempt(step: () => void, otherwise?: () => void): void {
  try {
    step()
  } catch {
    otherwise?.()
  }
}
