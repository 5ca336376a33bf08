import { useRef, useState } from 'react'
import { sets } from '@/core/http/writes'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { parseTimeAxisText, type VideoChapter } from './videoChapters'

interface VideoAnalysis {
  description?: string
  segments?: VideoChapter[]
}

const ANALYSIS_MS = 300_000

const analyzeVideo = (videoFileId: string, reanalyze?: true) =>
  sets.post<VideoAnalysis>('/ai/video/analyze', { videoFileId, reanalyze }, ANALYSIS_MS)

interface VideoDescriptionOptions {
  fileId?: string
  initialDescription?: string
  initialSegments?: readonly VideoChapter[]
  isPrivate: boolean
}

/** The assistant's description of a video. It is requested when the user first opens the description panel. */
export function useVideoDescription(options: VideoDescriptionOptions) {
  const { fileId, initialDescription = '', initialSegments, isPrivate } = options
  const [description, setDescription] = useState(initialDescription)
  const [chapters, setChapters] = useState<readonly VideoChapter[]>(initialSegments ?? [])
  const [state, setState] = useState<'idle' | 'requesting' | 'failed'>('idle')
  const hasAsked = useRef(false)

  const request = async (isAgain: boolean) => {
    if (!fileId || isPrivate || state === 'requesting') return
    setState('requesting')
    hasAsked.current = true
    try {
      const answer = await analyzeVideo(fileId, isAgain || undefined)
      if (answer.description) setDescription(answer.description)
      setChapters(answer.segments ?? [])
      setState('idle')
    } catch (failure) {
      hasAsked.current = false
      setState('failed')
      appLogger.warn('[VideoAiDescription] 获取视频 AI 描述失败', { fileId, error: failureText(failure) })
    }
  }
  return {
    description,
    chapters,
    state,
    /** The chapters on the progress bar. If there are none, the times in the description are used. */
    markers: chapters.length ? chapters : parseTimeAxisText(description),
    /** Requests the description if there is none. Further calls do nothing, unless the request has failed. */
    askOnce: () => {
      if (!description && !hasAsked.current) void request(false)
    },
    askAgain: () => void request(true),
  }
}

export type VideoDescription = ReturnType<typeof useVideoDescription>
