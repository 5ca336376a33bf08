import { uploadCancelled, UploadNetworkError, UPLOAD_TIMED_OUT } from './uploadErrors'

interface Sending {
  method?: 'POST' | 'PUT'
  url: string
  headers?: Record<string, string>
  body: Blob | FormData
  timeoutMs: number
  signal?: AbortSignal
  /** Called while the body goes out, whenever the browser knows its whole length. */
  onSent?: (sentBytes: number, totalBytes: number) => void
  /** What to tell the user when the link fails or is too slow. */
  networkMessage?: string
  timeoutMessage?: string
}

export interface UploadAnswer {
  ok: boolean
  status: number
  text: string
  /** Ask only for what the server shows to pages: browsers complain in the console of anything else. */
  readHeader: (name: string) => string | null
}

/** `fetch` tells nothing of a body on its way, so everything with a progress bar goes out through here. */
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

/** 100 is left for the server's answer: the last byte sent is not yet a file stored. */
export const percentSent = (sentBytes: number, totalBytes: number): number =>
  Math.min(99, Math.round((sentBytes / totalBytes) * 100))
