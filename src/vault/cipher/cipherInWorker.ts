import type { CipherReport } from './cipherWorker'
import { runCipherTask, type CipherHooks, type CipherResults, type CipherTask } from './runCipherTask'

/** Below this size, a worker takes longer to start than the work itself. */
const SMALL = 512 * 1024

/**
 * Encrypts, decrypts or hashes a file in a worker, so the page stays responsive. A hook that throws aborts the work.
 */
export async function cipherInWorker<Kind extends CipherTask['kind']>(
  task: Extract<CipherTask, { kind: Kind }>,
  hooks: CipherHooks = {},
): Promise<CipherResults[Kind]> {
  if (typeof Worker === 'undefined' || task.file.size < SMALL)
    return (await runCipherTask(task, hooks)) as CipherResults[Kind]
  const worker = new Worker(new URL('./cipherWorker.ts', import.meta.url), { type: 'module' })
  try {
    return await new Promise((resolve, reject) => {
      const hear = async (report: CipherReport) => {
        if ('result' in report) resolve(report.result as CipherResults[Kind])
        else if ('failure' in report) reject(report.failure as Error)
        else if ('progress' in report) hooks.onProgress?.(...report.progress)
        else {
          await hooks.onPart?.(report.part, report.bytes)
          worker.postMessage('next')
        }
      }
      worker.onmessage = ({ data }: MessageEvent<CipherReport>) => void hear(data).catch(reject)
      worker.onerror = ({ message }) => reject(new Error(message || 'worker failed'))
      worker.postMessage(task)
    })
  } finally {
    worker.terminate()
  }
}
