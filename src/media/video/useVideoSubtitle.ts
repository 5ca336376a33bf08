/*
 * Keeps the subtitle state of a video and runs the two requests that change it. Reading and
 * extracting both go through `ask`, which sets the busy flag, waits, and replaces the state with
 * the answer or a failure. Only the newest request may write the state; an older one resolves to
 * undefined, which callers take as nothing to report.
 */
import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { AiApi, type SubtitleCue, type SubtitleRecord } from '@/services/AiApi'

export interface VideoSubtitle {
  text: string
  segments: readonly SubtitleCue[]
  hasSubtitle: boolean
  /** The server has answered, so it is known whether there are subtitles. */
  loaded: boolean
  loading: boolean
  extracting: boolean
  failed: boolean
}

const EMPTY: VideoSubtitle = {
  text: '',
  segments: [],
  hasSubtitle: false,
  loaded: false,
  loading: false,
  extracting: false,
  failed: false,
}

/** The subtitles of a video: `load` reads existing ones, `extract` lets the server create them. */
export function useVideoSubtitle(fileId: string | undefined) {
  const [state, setState] = useState(EMPTY)
  /** The number of the newest request. Responses to earlier requests, or after unmounting, are ignored. */
  const newest = useRef(0)
  // The read in progress. Calls made meanwhile share its promise instead of sending a second
  // request.
  const reading = useRef<Promise<VideoSubtitle | undefined>>(undefined)
  useEffect(() => () => void (newest.current += 1), [])

  const ask = async (kind: 'loading' | 'extracting', send: () => Promise<Partial<VideoSubtitle>>, said: string) => {
    const question = (newest.current += 1)
    // What a failure falls back to. Subtitles that were already known stay visible when a later
    // extraction fails.
    const rest = { ...state, loading: false, extracting: false }
    setState({ ...rest, failed: false, [kind]: true })
    // A failed request becomes a state with `failed` set and not a rejection, so callers check the
    // flag.
    const next = await send().then(
      (answer): VideoSubtitle => ({ ...EMPTY, ...answer, loaded: true }),
      (failure: unknown): VideoSubtitle => {
        appLogger.warn(`[useVideoSubtitle] ${said}`, { fileId, error: failureText(failure) })
        return { ...rest, failed: true }
      },
    )
    if (question !== newest.current) return undefined
    setState(next)
    return next
  }
  const read = async () => {
    // Without a file id nothing is sent, and the result is an empty record that counts as loaded.
    const record = fileId ? await AiApi.getVideoSubtitle(fileId) : undefined
    return { ...textsOf(record), hasSubtitle: record?.hasSubtitle ?? false }
  }
  /** Asks the server only once, unless the request failed. */
  const load = async (): Promise<VideoSubtitle | undefined> => {
    // A read during an extraction would become the newest request, and the extracted subtitles
    // would be ignored.
    if (state.loaded || state.extracting) return state
    reading.current ??= ask('loading', read, '读取字幕失败').finally(() => {
      reading.current = undefined
    })
    return reading.current
  }
  const extract = async () => {
    if (!fileId || state.extracting) return undefined
    // `ask` turns the error into a flag, so the server's message is carried out to the toast
    // through this variable.
    let told = '字幕提取失败，请稍后重试'
    const write = async () => {
      const record = await AiApi.transcribeVideo(fileId).catch((failure: unknown) => {
        told = messageOf(failure, told)
        throw failure
      })
      const texts = textsOf(record)
      return { ...texts, hasSubtitle: texts.text !== '' }
    }
    const made = await ask('extracting', write, '提取字幕失败')
    if (made?.failed) toast.error(told)
    else if (made?.text || made?.segments.length) toast.success('字幕提取完成')
    else if (made) toast.info('未识别到语音内容')
    return made
  }
  return { ...state, load, extract }
}

const textsOf = (record: SubtitleRecord | undefined) => ({ text: record?.text ?? '', segments: record?.segments ?? [] })
