import { create } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { endsWithSession } from '@/core/session/sessionEnd'

/** Words for the assistant that a page proposes. The user reads them in the composer and sends them, or not. */
export interface AssistantLaunch {
  scene: string | null
  prompt: string
  /** Tells two wishes with the same words apart. */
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
