import { useEffect, useRef, useState } from 'react'
import { isNetworkClassError } from '@/core/http/classifyError'
import { appLogger } from '@/core/log/appLogger'
import { messageOf } from '@/core/text/messageOf'
import { AiApi } from '@/services/AiApi'
import { changeSettings } from '../data/settingsEdits'

/** The server doesn't store messages of this session. */
const PREVIEW_SESSION = 'preview:settings'
const QUESTIONS = ['今天加班到很晚，感觉有点累。', '最近总是睡不好，白天没什么精神。', '今天被朋友放鸽子了，有点失落。']

interface Sample {
  question: string
  reply: string
}

export interface PersonaPreview {
  sample: Sample | undefined
  isLoading: boolean
  refresh: () => Promise<void>
}

/** Requests a real answer from the assistant, with the current settings. */
export function usePersonaPreview(savePrompt: () => Promise<unknown>): PersonaPreview {
  const [sample, setSample] = useState<Sample>()
  const [isLoading, setIsLoading] = useState(false)
  const asked = useRef(0)
  const running = useRef<AbortController>(undefined)
  useEffect(() => () => running.current?.abort(), [])

  const refresh = async () => {
    running.current?.abort()
    const { signal } = (running.current = new AbortController())
    const question = QUESTIONS[asked.current++ % QUESTIONS.length]!
    const show = (reply: string) => signal.aborted || setSample({ question, reply })
    show('')
    setIsLoading(true)
    // The server answers according to the saved settings, so all changes have to be saved first. `changeSettings({})`
    // changes nothing: it only waits for the saves that are still running.
    await savePrompt()
    await changeSettings({})
    try {
      if (!signal.aborted) await streamReply(question, signal, show)
    } catch (failure) {
      const reason = isNetworkClassError(failure)
        ? '网络暂时不可用，请稍后重试'
        : messageOf(failure, '预览生成失败，请稍后重试')
      if (!signal.aborted) appLogger.warn('[AssistantSettings] 预览生成失败', { message: reason })
      show(`预览生成失败：${reason}`)
    }
    if (!signal.aborted) setIsLoading(false)
  }
  return { sample, isLoading, refresh }
}

async function streamReply(question: string, signal: AbortSignal, show: (reply: string) => void): Promise<void> {
  let reply = ''
  for await (const { type, data } of AiApi.chatStream(question, PREVIEW_SESSION, { signal })) {
    if (signal.aborted) return
    if (type === 'error') throw new Error(reasonOf(data))
    if (type === 'content' && typeof data === 'string') show((reply += data))
  }
  if (!reply && !signal.aborted) throw new Error('预览没有返回内容，请再试一次')
}

function reasonOf(data: unknown): string {
  const text = typeof data === 'string' ? data : (data as { message?: unknown } | undefined)?.message
  return typeof text === 'string' ? text : '预览生成失败，请稍后重试'
}
