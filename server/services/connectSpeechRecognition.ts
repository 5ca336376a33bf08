/** Speech recognition by an external service with the common API for audio transcriptions. */
import { ApiError, badRequest } from '../http/errors.ts'
import { runFfmpeg } from '../media/runFfmpeg.ts'
import { readWhole } from '../storage/FileStore.ts'
import type { Recognition, Recording, Transcript } from './Recognition.ts'
import { callService, serviceErrorMessage, type Service } from './Service.ts'

const SERVICE = '语音识别服务'
/**
 * Options for ffmpeg that extract the sound as a small MP3. Many services accept no videos and at most 25 MB, which is
 * enough for an hour and a half in this format.
 */
const SMALL_SOUND = ['-vn', '-ac', '1', '-ar', '16000', '-b:a', '32k', '-f', 'mp3']
/** An example of the wanted style. Without it, many services write traditional characters and no commas. */
const STYLE = '以下是普通话的句子。'
/** Some services invent words for silence. In that case their `no_speech_prob` is above this value. */
const SURELY_SILENT = 0.8
/**
 * The longest time to wait for the service. After five minutes `fetch` would give up by itself, and the user would
 * read that the service can't be reached, although it is only slow.
 */
const TIMEOUT_MS = 280_000

interface Answer {
  text?: string
  segments?: { start: number; end: number; text: string; no_speech_prob?: number }[]
}

/** Some services send null for fields that they don't know. These are treated as missing. */
const withoutNulls = (_: string, value: unknown) => value ?? undefined

export function connectSpeechRecognition(service: Service): Recognition['transcribe'] {
  return async (recording) => {
    const body = new FormData()
    body.set('file', await readSmall(recording))
    const fields = { model: service.model, language: 'zh', prompt: STYLE }
    for (const [field, value] of Object.entries(fields)) body.set(field, value)
    const signal = AbortSignal.timeout(Math.min(Math.round(60_000 + 3000 * recording.seconds), TIMEOUT_MS))
    let status: number | undefined
    try {
      for (const format of ['verbose_json', 'json']) {
        body.set('response_format', format)
        const answer = await callService(service, 'audio/transcriptions', body, signal)
        status = answer.status
        if (answer.ok) return readHeard(JSON.parse(await answer.text(), withoutNulls) as Answer)
        // Services without timestamps reject `verbose_json`, so `json` is tried next.
        if (status !== 400 && status !== 422) break
      }
    } catch {
      // The service couldn't be reached, or the connection broke.
    }
    console.error('录音没有听成', signal.aborted ? 'timeout' : (status ?? 'no connection'))
    throw new ApiError(502, serviceErrorMessage(SERVICE, status, signal), 'HEARING_FAILED')
  }
}

/** Only the sound of the file if ffmpeg is installed, otherwise the whole file. */
async function readSmall({ filename, read }: Recording): Promise<File> {
  const sound = await read()
  // Speech from a call is small, and the user is waiting for an answer: it isn't converted.
  if (sound instanceof Uint8Array) return new File([sound], filename)
  const small = await runFfmpeg(sound, { after: SMALL_SOUND }).catch((failure: unknown) => {
    if (!(failure instanceof ApiError)) throw failure
    if (failure.code !== 'NOT_INSTALLED') throw badRequest('里面没有能听的声音')
  })
  return small ? new File([small], 'sound.mp3') : new File([await readWhole(await read())], filename)
}

function readHeard({ text = '', segments = [] }: Answer): Transcript {
  const isSilent = segments.length > 0 && segments.every(({ no_speech_prob: silent = 0 }) => silent > SURELY_SILENT)
  // For silence, some services return the prompt (`STYLE`) as if it had been said. It is treated as silence.
  if (isSilent || text.trim() === STYLE) return { text: '', segments: [] }
  const toMs = (seconds: number) => Math.round(seconds * 1000)
  return {
    text: text.trim(),
    segments: segments.map(({ start, end, text: said }) => ({
      startMs: toMs(start),
      endMs: toMs(end),
      text: said.trim(),
    })),
  }
}
