const BEGIN_WITHIN_MS = 60_000

/** Its bytes may take as long as they need; a server that does not begin to answer has failed. */
export async function fetchFile(url: string, headers?: Record<string, string>): Promise<Response> {
  const late = new AbortController()
  const timer = setTimeout(() => late.abort(), BEGIN_WITHIN_MS)
  try {
    return await fetch(url, { headers, signal: late.signal })
  } finally {
    clearTimeout(timer)
  }
}
