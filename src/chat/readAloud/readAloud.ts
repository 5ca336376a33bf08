import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { messageOf } from '@/core/text/messageOf'
import { truncateText } from '@/core/text/plainText'
import { maskSecretsInText } from '@/markdown/secrets/detectSecrets'
import { beginSound, registerSound, type Sound } from '@/media/speechFocus'
import { ChunkPlayer } from './ChunkPlayer'
import { clearReadingInSystem, registerSystemControls, showReadingInSystem } from './readAloudMedia'
import { recordChunkDuration } from './readAloudTiming'
import { speechAudio } from './speechAudio'
import { computeChunkStarts, findChunkIndexAtOffset, splitSpeechChunks } from './speechChunks'
import { cleanTextForSpeech, collapseWhitespace, truncateForSpeech } from './speechText'
import { NOTHING_READ, useReadAloudStore, type ReadAloudState } from './useReadAloudStore'

const PREVIEW_CHARS = 42
const NOTHING_TO_READ = '这条消息没有可朗读的文字'
const FAILED = '朗读失败，请稍后重试'

/** The text that is being read, in chunks, with the audio URL of each chunk that was requested. */
interface Reading {
  messageId: string
  chunks: string[]
  audio: Map<number, Promise<string>>
}

const player = new ChunkPlayer()
const state = useReadAloudStore.getState
const change = (fields: Partial<ReadAloudState>): void => useReadAloudStore.setState(fields)

/** Called when another sound starts. Audio that is still loading can't be paused, so the reading is then stopped. */
const sound: Sound = { pause: () => (state().status === 'loading' ? stop() : readAloud.pause()) }

let reading: Reading | undefined
/** Increases with every start, seek and stop. If it has changed after an `await`, the function must end. */
let run = 0
/** True while the player has the current chunk, so that it can pause and seek. */
let isChunkLoaded = false

/** Reads messages aloud, one at a time in the whole app. */
export const readAloud = {
  /** Starts reading exactly at `offset`, a position in the text after `collapseWhitespace`. */
  start: async (messageId: string, text: string, { offset = 0 } = {}): Promise<void> => {
    const sourceUrl = window.location.pathname + window.location.search
    const isOther = state().messageId !== messageId
    // `playFromOffset` passes the stored text, which is already clean. Cleaning it again could change it.
    const fullText = text === state().fullText ? text : speechOf(text)
    stop()
    const { text: spoken, truncated } = truncateForSpeech(collapseWhitespace(fullText))
    // Short paragraphs share a chunk. Start a new chunk at `offset`, or the paragraphs before it would be read too.
    const before = splitSpeechChunks(spoken.slice(0, Math.max(0, offset)))
    const chunks = [...before, ...splitSpeechChunks(spoken.slice(Math.max(0, offset)))]
    if (!chunks.length) {
      toast.error(NOTHING_TO_READ)
      return
    }
    if (!beginSound(sound)) return
    player.unlock()
    if (truncated && isOther) toast.info('回复较长，仅朗读前 3000 字')
    const first = Math.min(before.length, chunks.length - 1)
    change({
      ...NOTHING_READ,
      status: 'loading',
      messageId,
      sourceUrl,
      preview: previewOf(fullText),
      fullText,
      chunkIndex: first,
      chunkCount: chunks.length,
      chunkStarts: computeChunkStarts(spoken, chunks),
      chunkTiming: { chars: chunks.map(({ length }) => length), durations: chunks.map(() => 0) },
    })
    showInSystem(false)
    reading = { messageId, chunks, audio: new Map() }
    await readFrom(reading, first)
  },

  /** Handles the read-aloud button of a message. */
  toggle: (messageId: string, text: string): void => {
    const { status, messageId: current } = state()
    if (status === 'idle' || current !== messageId) void readAloud.start(messageId, text)
    else if (status === 'paused') readAloud.resume()
    else stop()
  },

  stop,

  /** Ends a paused reading if the text was edited meanwhile. Otherwise it would continue with the old text. */
  stopIfEdited: (messageId: string, text: string): void => {
    const { status, messageId: current, fullText } = state()
    if (status === 'paused' && current === messageId && fullText !== speechOf(text)) stop()
  },

  pause: (): void => {
    if (state().status !== 'playing') return
    if (isChunkLoaded) player.pause()
    change({ status: 'paused' })
    showInSystem(false)
  },

  resume: (): void => {
    if (state().status !== 'paused' || !beginSound(sound)) return
    const current = run
    change({ status: 'playing' })
    showInSystem(true)
    if (!isChunkLoaded) return
    player.resume().catch((failure: unknown) => {
      if (run === current && state().status === 'playing') fail('恢复播放失败', failure)
    })
  },

  /** `fraction` is a position in the whole text, from 0 to 1. All chunks count as equally long. */
  seekToProgress: (fraction: number): void => {
    const { status, chunkIndex, chunkDuration } = state()
    if (!reading || (status !== 'playing' && status !== 'paused')) return
    const count = reading.chunks.length
    const position = Math.min(1, Math.max(0, fraction || 0)) * count
    const target = Math.min(count - 1, Math.floor(position))
    const inside = position - target
    if (target === chunkIndex && isChunkLoaded && chunkDuration) {
      player.seek(inside * chunkDuration)
      return
    }
    cancelRun()
    change({ chunkIndex: target, chunkTime: 0, chunkDuration: 0, seekFraction: inside })
    void readFrom(reading, target, inside)
  },

  playFromOffset: (messageId: string, text: string, offset: number): void => {
    const { status, chunkStarts } = state()
    const target = findChunkIndexAtOffset(chunkStarts, offset)
    const isUnderWay = reading?.messageId === messageId && (status === 'playing' || status === 'paused')
    if (isUnderWay && chunkStarts[target] === offset) {
      readAloud.resume()
      readAloud.seekToProgress(target / chunkStarts.length)
    } else void readAloud.start(messageId, text, { offset })
  },
}

const speechOf = (text: string): string => cleanTextForSpeech(text, { preserveLineBreaks: true })

const previewOf = (text: string): string => truncateText(maskSecretsInText(collapseWhitespace(text)), PREVIEW_CHARS)

function showInSystem(isPlaying: boolean): void {
  const { messageId, preview, sourceUrl } = state()
  if (messageId) showReadingInSystem({ messageId, preview, sourceUrl }, isPlaying)
}

function cancelRun(): void {
  run += 1
  isChunkLoaded = false
  player.stop()
}

function stop(): void {
  reading = undefined
  cancelRun()
  clearReadingInSystem()
  change(NOTHING_READ)
}

function fail(what: string, failure: unknown): void {
  const text = messageOf(failure, FAILED)
  appLogger.warn(`[ReadAloud] ${what}`, { messageId: state().messageId, error: failureText(failure) })
  stop()
  toast.error(text.startsWith('请求超时') ? FAILED : text)
}

/** Reads all chunks from `first` on. The next chunk is loaded while the current one is playing. */
async function readFrom(current: Reading, first: number, startFraction?: number): Promise<void> {
  const mine = run
  try {
    for (let index = first; index < current.chunks.length; index++) {
      const url = await audioOf(current, index)
      if (run !== mine) return
      if (index + 1 < current.chunks.length) void audioOf(current, index + 1)
      const fraction = index === first ? startFraction : undefined
      // After a seek, load the chunk even if the reading is paused, so that the bar shows the new position.
      if (fraction === undefined) await untilResumed(mine)
      if (run !== mine) return
      await playChunk(url, index, mine, fraction)
      if (run !== mine) return
    }
    stop()
  } catch (failure) {
    if (run === mine) fail('朗读失败', failure)
  }
}

function audioOf({ chunks, audio }: Reading, index: number): Promise<string> {
  const known = audio.get(index)
  if (known) return known
  const request = speechAudio(chunks[index]!)
  audio.set(index, request)
  // Ignore errors of a chunk that is loaded ahead. They are reported when it is about to play.
  request.catch(() => undefined)
  return request
}

function untilResumed(mine: number): Promise<void> {
  const isOver = () => run !== mine || state().status !== 'paused'
  if (isOver()) return Promise.resolve()
  return new Promise((resolve) => {
    const leave = useReadAloudStore.subscribe(() => {
      if (!isOver()) return
      leave()
      resolve()
    })
  })
}

async function playChunk(url: string, index: number, mine: number, fraction?: number): Promise<void> {
  const paused = state().status === 'paused'
  isChunkLoaded = true
  change({
    status: paused ? 'paused' : 'playing',
    chunkIndex: index,
    seekFraction: fraction ?? (index ? 0 : null),
  })
  showInSystem(!paused)
  const leave = player.onProgress(({ currentTime, duration }) => {
    if (run !== mine) return
    const { seekFraction, chunkTiming } = state()
    change({
      chunkTime: currentTime,
      chunkDuration: duration,
      seekFraction: duration ? null : seekFraction,
      chunkTiming: recordChunkDuration(chunkTiming, index, duration),
    })
  })
  try {
    await player.play(url, { startFraction: fraction, paused })
  } finally {
    leave()
  }
  if (run !== mine) return
  isChunkLoaded = false
  change({ chunkTime: 0, chunkDuration: 0, seekFraction: 1 })
}

registerSound(sound)
onSessionEnd('traces', stop)
registerSystemControls({ play: readAloud.resume, pause: readAloud.pause, stop })
