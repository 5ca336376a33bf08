import { create } from 'zustand'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { endsWithSession } from '@/core/session/sessionEnd'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'

/** A message written elsewhere that a chat is to send. */
export interface ChatHandoff {
  prompt: string
  /** It was spoken; `prompt` is what was written besides. */
  voice?: VoiceRecordingResult
  scene?: string
  targetSessionId: string
  /** Tells two messages with the same words apart. */
  nonce: number
}

interface ChatHandoffStore {
  pending: ChatHandoff | null
  /** A newer message is never dropped by whoever took the older one. */
  consume: (nonce: number) => void
}

export const useChatHandoffStore = create<ChatHandoffStore>()((set, get) => ({
  pending: null,
  consume: (nonce) => {
    if (get().pending?.nonce === nonce) set({ pending: null })
  },
}))

endsWithSession(useChatHandoffStore)

let handoffs = 0

/** Hands a message to the home chat, or to another one. False when there is nothing to say. */
export function queueChatHandoff(
  message: Omit<ChatHandoff, 'targetSessionId' | 'nonce'> & { targetSessionId?: string },
): boolean {
  const prompt = message.prompt.trim()
  if (!prompt && !message.voice) return false
  handoffs += 1
  useChatHandoffStore.setState({
    pending: {
      ...message,
      prompt,
      targetSessionId: message.targetSessionId || DEFAULT_CHAT_SESSION_ID,
      nonce: handoffs,
    },
  })
  return true
}

/** Proposed words come after what the user has already written. */
export function appendPromptText(input: string, prompt: string): string {
  const written = input.trimEnd()
  return written ? `${written}\n\n${prompt}` : prompt
}
