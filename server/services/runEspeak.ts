/** Words said aloud by a program that comes with the packages, in a thread of its own: nobody else waits for it. */
import { MessageChannel, Worker } from 'node:worker_threads'
import { Refusal } from '../http/refusals.ts'

interface Speech {
  format?: 'mp3' | 'pcm'
  /** Of the program's own; a variant stands behind a plus. */
  voice?: string
  wordsPerMinute: number
  kilobits?: number
}

/** Begins with the first words that are to be said. */
let thread: Worker | undefined

function startThread(): Worker {
  // Without the options of this process, which would load what the thread has no use for.
  const started = new Worker(new URL('espeakThread.mjs', import.meta.url), { execArgv: [] })
  started.on('error', (failure) => console.error('speech', failure))
  started.on('exit', () => (thread = undefined))
  started.unref()
  return started
}

export function runEspeak(text: string, speech: Speech): Promise<Uint8Array<ArrayBuffer>> {
  const { port1: here, port2: port } = new MessageChannel()
  const words = { format: 'mp3', voice: 'cmn', kilobits: 32, ...speech, text }
  thread ??= startThread()
  thread.postMessage({ ...words, port }, [port])
  return new Promise((resolve, reject) => {
    here.once('message', resolve)
    here.once('close', () => reject(new Refusal(500, '无法朗读这段文字', 'SPEECH_FAILED')))
  })
}
