/**
 * Text to speech with eSpeak NG, which is part of the npm packages. It runs in a thread of its own, so it doesn't block
 * other requests.
 */
import { MessageChannel, Worker } from 'node:worker_threads'
import { ApiError } from '../http/errors.ts'

interface Speech {
  format?: 'mp3' | 'pcm'
  /** The name of an eSpeak voice, perhaps with a variant after a plus sign. */
  voice?: string
  wordsPerMinute: number
  kilobits?: number
}

/** Started when the first text is to be spoken. */
let thread: Worker | undefined

function startThread(): Worker {
  // The options of the main process aren't passed on: they would load modules that the thread doesn't need.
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
    here.once('close', () => reject(new ApiError(500, '无法朗读这段文字', 'SPEECH_FAILED')))
  })
}
