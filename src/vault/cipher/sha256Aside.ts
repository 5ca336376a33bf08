import type { KeyBytes } from '../keys/sealing'
import { createSha256 } from './createSums'

/** Below this a sum is there sooner than a worker has started. */
const LARGE = 8 * 1_048_576

type Sha256 = Awaited<ReturnType<typeof createSha256>>

/**
 * The SHA-256 of a file that comes piece by piece. Of a large one it is taken on a processor of its own, since it takes
 * longer than everything else. The pieces can't be used afterwards.
 */
export const sha256Aside = async (size: number): Promise<Sha256> =>
  size < LARGE || typeof Worker === 'undefined' ? createSha256() : startWorker()

function startWorker(): Sha256 {
  const worker = new Worker(new URL('./sumWorker.ts', import.meta.url), { type: 'module' })
  const ask = (bytes?: Uint8Array) => {
    const answer = new Promise<string>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<string>) => resolve(data)
      worker.onerror = ({ message }) => reject(new Error(message || 'worker failed'))
    })
    worker.postMessage(bytes, bytes ? [bytes.buffer as KeyBytes['buffer']] : [])
    // The caller may have failed meanwhile, and never waits for it.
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
