import { uploadCancelled, UploadNetworkError, UPLOAD_TIMED_OUT } from './uploadErrors'

interface Sending {
  method?: 'POST' | 'PUT'
  url: string
  headers?: Record<string, string>
  body: Blob | FormData
  timeoutMs: number
  signal?: AbortSignal
  /** Called while the body is being sent, if the browser knows its total size. */
  onSent?: (sentBytes: number, totalBytes: number) => void
  /** The messages for the user if the connection fails or is too slow. */
  networkMessage?: string
  timeoutMessage?: string
}

export interface UploadAnswer {
  ok: boolean
  status: number
  text: string
  /**
   * Returns a response header. Use it only for headers that the server exposes to pages: for others the browser prints
   * an error in the console.
   */
  readHeader: (name: string) => string | null
}

/** Sends a request and reports its progress. `fetch` has no progress events for uploads, so it uses XMLHttpRequest. */
export function sendWithProgress(sending: Sending): Promise<UploadAnswer> {
  const { method = 'POST', url, headers = {}, body, timeoutMs, signal, onSent } = sending
  return new Promise((resolve, reject) => {
    if (signal?.aborted) {
      reject(uploadCancelled())
      return
    }
    const request = new XMLHttpRequest()
    const abort = () => request.abort()
    request.open(method, url)
    request.timeout = timeoutMs
    Object.entries(headers).forEach(([name, value]) => request.setRequestHeader(name, value))
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable) onSent?.(loaded, total)
    }
    request.onload = () => {
      const { status, responseText: text } = request
      resolve({
        ok: status >= 200 && status < 300,
        status,
        text,
        readHeader: (name) => request.getResponseHeader(name),
      })
    }
    request.onerror = () => reject(new UploadNetworkError(sending.networkMessage))
    request.ontimeout = () => reject(new UploadNetworkError(sending.timeoutMessage ?? UPLOAD_TIMED_OUT))
    request.onabort = () => reject(uploadCancelled())
    request.onloadend = () => signal?.removeEventListener('abort', abort)
    signal?.addEventListener('abort', abort)
    request.send(body)
  })
}

/** At most 99: an upload is only complete when the server has responded. */
export const percentSent = (sentBytes: number, totalBytes: number): number =>
  Math.min(99, Math.round((sentBytes / totalBytes) * 100))
