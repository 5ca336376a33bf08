import type { SheetTable } from './readWorkbook'

const TIMEOUT_MS = 60_000

/** A large workbook takes seconds to read. The page goes on meanwhile, and can be left. */
export async function readSheetAside(blob: Blob): Promise<SheetTable> {
  if (typeof Worker === 'undefined') return (await import('./readWorkbook')).readFirstSheet(blob)
  const worker = new Worker(new URL('./workbookWorker.ts', import.meta.url), { type: 'module' })
  let timer: ReturnType<typeof setTimeout> | undefined
  try {
    const answer = await new Promise<SheetTable | string>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<SheetTable | string>) => resolve(data)
      worker.onerror = ({ message }) => reject(new Error(message || 'worker failed'))
      timer = setTimeout(() => reject(new Error('timeout')), TIMEOUT_MS)
      worker.postMessage(blob)
    })
    if (typeof answer === 'string') throw new Error(answer)
    return answer
  } finally {
    clearTimeout(timer)
    worker.terminate()
  }
}
