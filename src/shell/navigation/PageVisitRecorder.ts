import { generateUuid } from '@/core/storage/generateUuid'

export interface PageVisit {
  id: string
  pageKey: string
  visitedAt: string
}

export type SendVisits = (visits: PageVisit[], signal: AbortSignal) => Promise<void>

const MAX_WAITING = 200
const BATCH_SIZE = 25
const BATCH_PAUSE_MS = 600

/** Collects one user's page visits. After `attach` was called, they are sent in small batches. */
export class PageVisitRecorder {
  private waiting: PageVisit[] = []
  private schedule?: () => void

  record(pageKey: string): void {
    this.waiting.push({ id: generateUuid(), pageKey, visitedAt: new Date().toISOString() })
    if (this.waiting.length > MAX_WAITING) this.waiting.shift()
    this.schedule?.()
  }

  attach(send: SendVisits): () => void {
    const controller = new AbortController()
    const { signal } = controller
    let timer: ReturnType<typeof setTimeout> | undefined
    let isSending = false

    const schedule = () => {
      if (signal.aborted || isSending || timer !== undefined || !this.waiting.length) return
      timer = setTimeout(() => void flush(), BATCH_PAUSE_MS)
    }
    const flush = async () => {
      timer = undefined
      isSending = true
      const batch = this.waiting.slice(0, BATCH_SIZE)
      try {
        await send(batch, signal)
      } catch {
        // The visits are sent again after the next visit, or when the connection is back.
        isSending = false
        return
      }
      isSending = false
      if (signal.aborted) return
      this.waiting = this.waiting.filter((visit) => !batch.includes(visit))
      schedule()
    }

    this.schedule = schedule
    schedule()
    return () => {
      controller.abort()
      clearTimeout(timer)
      if (this.schedule === schedule) this.schedule = undefined
    }
  }
}
