import { create } from 'zustand'
import type { TurnStorage } from '@/chat/engine/attachments/draftAttachments'
import { attachmentIds, type SentAttachments } from '@/chat/engine/attachments/sentAttachments'
import { clearUnsentText, holdUnsentText } from '@/chat/engine/drafts/chatDrafts'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { endsWithSession } from '@/core/session/sessionEnd'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'

/** A message that was written on another page and is sent by a chat. */
export interface ChatHandoff extends SentAttachments {
  prompt: string
  /** The recording, if the message is spoken. `prompt` is then a text that is sent before it. */
  voice?: VoiceRecordingResult
  scene?: string
  /** The skills for this message. Default: those that are selected in the chat. */
  skillSlugs?: readonly string[]
  targetSessionId: string
  /**
   * The draft key of the composer in which the message was written. If the app is closed before the message is sent,
   * the text returns there.
   */
  draftKey?: string
  /**
   * The stored copy of this message. Messages with a recording or attachments are stored on the device until a chat
   * begins to send them.
   */
  kept?: Pick<TurnStorage, 'end'> & Partial<Pick<TurnStorage, 'saved'>>
  /** Distinguishes two messages with the same text. */
  nonce: number
}

interface ChatHandoffStore {
  /** Messages that no chat has taken over yet, oldest first. */
  waiting: readonly ChatHandoff[]
  /** Messages that a chat has taken over, but not finished sending. */
  sending: readonly ChatHandoff[]
  consume: (message: ChatHandoff) => void
}

const without = (messages: readonly ChatHandoff[], { nonce }: ChatHandoff) =>
  messages.filter((message) => message.nonce !== nonce)

export const useChatHandoffStore = create<ChatHandoffStore>()((set) => ({
  waiting: [],
  sending: [],
  consume: (message) =>
    set(({ waiting, sending }) => ({ waiting: without(waiting, message), sending: [...sending, message] })),
}))

endsWithSession(useChatHandoffStore)

let handoffs = 0
/**
 * The `nonce` of each message that is stored with its text and attachments (see `kept`). The text of such a message
 * isn't also stored as a draft.
 */
const keptWhole = new Set<number>()

/**
 * Stores the texts of all unsent messages from one composer as one draft. If the app is closed before they are sent, the
 * draft returns to that composer.
 */
function storeWaitingTexts(draftKey = ''): void {
  const { sending, waiting } = useChatHandoffStore.getState()
  const messages = [...sending, ...waiting].filter(
    (message) => message.draftKey === draftKey && !keptWhole.has(message.nonce),
  )
  const words = messages.flatMap(({ prompt }) => prompt || []).join('\n\n')
  if (words) holdUnsentText(draftKey, words)
  else clearUnsentText(draftKey)
}

type HandedOver = Pick<ChatHandoff, 'prompt'> & Partial<Omit<ChatHandoff, 'nonce'>>

/** Hands a message to the home chat, or to another one. Returns false if the message is empty. */
export function queueChatHandoff(message: HandedOver): boolean {
  const { images = [], files = [], directories = [], references = [], draftKey } = message
  const attached = { images, files, directories, references }
  const prompt = message.prompt.trim()
  if (!prompt && !message.voice && !attachmentIds(attached).length) return false
  handoffs += 1
  const handoff: ChatHandoff = {
    ...message,
    ...attached,
    prompt,
    targetSessionId: message.targetSessionId || DEFAULT_CHAT_SESSION_ID,
    nonce: handoffs,
  }
  useChatHandoffStore.setState(({ waiting }) => ({ waiting: [...waiting, handoff] }))
  storeWaitingTexts(draftKey)
  void message.kept?.saved?.then(() => {
    keptWhole.add(handoff.nonce)
    storeWaitingTexts(draftKey)
  })
  return true
}

/** Called when the message has been sent, or when its text is in the composer of the chat that failed to send it. */
export function settleChatHandoff(message: ChatHandoff): void {
  useChatHandoffStore.setState(({ waiting, sending }) => ({
    waiting: without(waiting, message),
    sending: without(sending, message),
  }))
  storeWaitingTexts(message.draftKey)
}

/** Adds a suggested prompt after the text that the user has written, unless the text already contains it. */
export function appendPromptText(input: string, prompt: string): string {
  if (input.includes(prompt)) return input
  const written = input.trimEnd()
  return written ? `${written}\n\n${prompt}` : prompt
}
