import { useEffect, useEffectEvent, useRef } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { launchAssistantPrompt } from '@/chat/screen/promptSheet/assistantLaunch'
import { appRouter } from '@/core/navigation/appRouter'

const SCENE_PROMPTS: Partial<Record<string, string>> = {
  diary: '整理今天的随记',
  'goal-create': '我想创建一个目标',
  'goal-discovery': '请用云任务分析我最近 14 天的日记，给出目标建议',
  'star-insight': '请分析我最近14天的笔记，生成星图洞察',
}

interface AddressPromptOptions {
  /** Whether this chat is visible. */
  isActive: boolean
  /**
   * The key of a text in `SCENE_PROMPTS`, or null for no text. If `scene` is undefined, the key is read from the URL,
   * as in "/?scene=diary".
   */
  scene?: string | null
}

/** Puts a text from the URL, as in "/?message=…", into the composer, and removes it from the URL. */
export function useAddressPrompt({ isActive, scene }: AddressPromptOptions): void {
  const search = useSearch()
  const hasBegun = useRef(false)
  const take = useEffectEvent(() => {
    const query = new URLSearchParams(search)
    const mayName = scene === undefined
    const named = mayName ? query.get('scene') : hasBegun.current ? null : scene
    const prompt = query.get('message') ?? query.get('q') ?? (named && SCENE_PROMPTS[named])
    if (!prompt?.trim()) return
    hasBegun.current = true
    for (const name of ['message', 'q', ...(mayName ? ['scene'] : [])]) query.delete(name)
    const { pathname, hash } = window.location
    appRouter.replace(pathname + (query.size ? `?${query.toString()}` : '') + hash)
    launchAssistantPrompt(prompt)
  })
  useEffect(() => {
    if (!isActive) return
    // React's strict mode runs this effect twice. The clean-up stops the first timer, so the text is used only once.
    const timer = setTimeout(() => take())
    return () => clearTimeout(timer)
  }, [isActive, search])
}
