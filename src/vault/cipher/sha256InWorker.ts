import type { KeyBytes } from '../keys/sealing'
import { createSha256 } from './createSums'

/** Below this size, a worker takes longer to start than the calculation. */
const LARGE = 8 * 1_048_576

type Sha256 = Awaited<ReturnType<typeof createSha256>>

/**
 * Calculates the SHA-256 of a file that arrives in pieces. Large files use a worker, because hashing takes longer than
 * all other steps. The pieces are transferred to the worker, so the caller can't use them afterwards.
 */
export const sha256InWorker = async (size: number): Promise<Sha256> =>
  size < LARGE || typeof Worker === 'undefined' ? createSha256() : startWorker()

function startWorker(): Sha256 {
  const worker = new Worker(new URL('./sumWorker.ts', import.meta.url), { type: 'module' })
  const ask = (bytes?: Uint8Array) => {
    const answer = new Promise<string>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<string>) => resolve(data)
      worker.onerror = ({ message }) => reject(new Error(message || 'worker failed'))
    })
    worker.postMessage(bytes, bytes ? [bytes.buffer as KeyBytes['buffer']] : [])
    // If the caller has already failed, nobody awaits this promise: its rejection must be handled here.
    answer.catch(() => worker.terminate())
    return answer
  }
  let last: Promise<string> | undefined
  return {
    update: async (bytes) => {
      await last
      last = ask(bytes)
    },
    digest: async () => {
      await last
      const sum = await ask()
      worker.terminate()
      return sum
    },
  }
}
