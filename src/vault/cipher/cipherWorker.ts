/*
 * Runs one cipher task in the worker and posts progress, encrypted parts and finally the result or
 * failure to the page. After each part, it pauses until the page answers 'next'.
 */
import type { KeyBytes } from '../keys/sealing'
import { runCipherTask, type CipherTask } from './runCipherTask'

export type CipherReport =
  | { part: number; bytes: KeyBytes }
  | { progress: [done: number, total: number] }
  | { result: unknown }
  | { failure: unknown }

const report = (message: CipherReport, moved: Transferable[] = []) => self.postMessage(message, { transfer: moved })

let goOn = () => {}

self.onmessage = ({ data }: MessageEvent<CipherTask | 'next'>) => {
  if (data === 'next') return goOn()
  const work = runCipherTask(data, {
    onProgress: (...progress) => report({ progress }),
    // Waits until the page has processed this part, before the next one is encrypted.
    onPart: (part, bytes) =>
      new Promise((resolve) => {
        goOn = resolve
        // Moves the part's memory to the page instead of copying it, so it can't be read here
        // afterwards.
        report({ part, bytes }, [bytes.buffer])
      }),
  })
  return void work.then(
    (result) => report({ result }),
    (failure: unknown) => report({ failure }),
  )
}
