import { create } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { endsWithSession } from '@/core/session/sessionEnd'

/** A prompt that a page suggests. It is written into the composer, and the user decides whether to send it. */
export interface AssistantLaunch {
  scene: string | null
  prompt: string
  /** Distinguishes two launches with the same prompt. */
  nonce: number
}

interface AssistantLaunchStore {
  pending: AssistantLaunch | null
  consume: (nonce: number) => void
}

export const useAssistantLaunchStore = create<AssistantLaunchStore>()((set, get) => ({
  pending: null,
  consume: (nonce) => {
    if (get().pending?.nonce === nonce) set({ pending: null })
  },
}))

endsWithSession(useAssistantLaunchStore)

let launches = 0

export function launchAssistantPrompt(prompt: string): void {
  const words = prompt.trim()
  if (!words) {
    appLogger.warn('[AssistantLaunch] 场景缺少提示词，忽略请求', { scene: null })
    return
  }
  launches += 1
  useAssistantLaunchStore.setState({ pending: { scene: null, prompt: words, nonce: launches } })
}
