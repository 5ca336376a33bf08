import type { SheetPiece } from './readWorkbook'

const TIMEOUT_MS = 60_000

/** Reads a workbook in a worker. For a large one this takes seconds, in which the page must keep responding. */
export class SheetLoader {
  private worker: Worker | undefined
  private next: (() => SheetPiece) | undefined

  /** Reads the first rows. */
  async open(blob: Blob): Promise<SheetPiece> {
    if (typeof Worker === 'undefined') {
      this.next = await (await import('./readWorkbook')).openFirstSheet(blob)
      return this.next()
    }
    this.worker = new Worker(new URL('./workbookWorker.ts', import.meta.url), { type: 'module' })
    return this.ask(blob)
  }

  /** Reads the next rows. */
  readOn = async (): Promise<SheetPiece> => this.next?.() ?? this.ask(null)

  close = (): void => this.worker?.terminate()

  private async ask(message: Blob | null): Promise<SheetPiece> {
    const worker = this.worker!
    let timer: ReturnType<typeof setTimeout> | undefined
    try {
      const answer = await new Promise<SheetPiece | string>((resolve, reject) => {
        worker.onmessage = ({ data }: MessageEvent<SheetPiece | string>) => resolve(data)
        worker.onerror = ({ message: reason }) => reject(new Error(reason || 'worker failed'))
        timer = setTimeout(() => reject(new Error('timeout')), TIMEOUT_MS)
        worker.postMessage(message)
      })
      if (typeof answer === 'string') throw new Error(answer)
      return answer
    } finally {
      clearTimeout(timer)
    }
  }
}
