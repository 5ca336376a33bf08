/**
 * Replaces `XMLHttpRequest` in tests, because Node has none. It sends requests with the global `fetch`, which a test
 * can connect to its local server. Use it with `vi.stubGlobal('XMLHttpRequest', XhrOverFetch)`.
 */
export class XhrOverFetch {
  upload: { onprogress?: (event: { lengthComputable: boolean; loaded: number; total: number }) => void } = {}
  status = 0
  responseText = ''
  timeout = 0
  onload?: () => void
  onerror?: () => void
  ontimeout?: () => void
  onabort?: () => void
  onloadend?: () => void
  private readonly controller = new AbortController()
  private readonly headers: Record<string, string> = {}
  private method = ''
  private url = ''
  private answered?: Headers

  open(method: string, url: string): void {
    this.method = method
    this.url = url
  }

  setRequestHeader(name: string, value: string): void {
    this.headers[name] = value
  }

  getResponseHeader(name: string): string | null {
    return this.answered?.get(name) ?? null
  }

  abort(): void {
    this.controller.abort()
  }

  send(body: Blob | FormData): void {
    void this.run(body).then((event) => {
      event?.call(this)
      this.onloadend?.()
    })
  }

  private async run(body: Blob | FormData): Promise<(() => void) | undefined> {
    const { method, headers, controller } = this
    let timedOut = false
    const giveUp = () => {
      timedOut = true
      controller.abort()
    }
    const timer = this.timeout ? setTimeout(giveUp, this.timeout) : undefined
    try {
      const total = (await new Response(body).arrayBuffer()).byteLength
      for (const loaded of [total / 2, total]) this.upload.onprogress?.({ lengthComputable: true, loaded, total })
      const answer = await fetch(this.url, { method, headers, body, signal: controller.signal })
      this.status = answer.status
      this.answered = answer.headers
      this.responseText = await answer.text()
      return this.onload
    } catch {
      if (timedOut) return this.ontimeout
      return controller.signal.aborted ? this.onabort : this.onerror
    } finally {
      clearTimeout(timer)
    }
  }
}
