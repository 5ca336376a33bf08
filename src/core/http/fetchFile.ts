const RESPONSE_TIMEOUT_MS = 60_000

/** Requests a file. The server must start to respond within a minute, but the download may take as long as it needs. */
export async function fetchFile(url: string, headers?: Record<string, string>): Promise<Response> {
  const late = new AbortController()
  const timer = setTimeout(() => late.abort(), RESPONSE_TIMEOUT_MS)
  try {
    return await fetch(url, { headers, signal: late.signal })
  } finally {
    clearTimeout(timer)
  }
}
