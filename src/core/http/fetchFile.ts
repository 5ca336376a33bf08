const BEGIN_WITHIN_MS = 60_000

/** A file may take as long as it needs; a server that doesn't begin to answer within a minute has failed. */
export async function fetchFile(url: string, headers?: Record<string, string>): Promise<Response> {
  const late = new AbortController()
  const timer = setTimeout(() => late.abort(), BEGIN_WITHIN_MS)
  try {
    return await fetch(url, { headers, signal: late.signal })
  } finally {
    clearTimeout(timer)
  }
}
