import { create } from 'zustand'
import type { TurnKeeper } from '@/chat/engine/attachments/keptAttachments'
import { attachmentIds, type SentAttachments } from '@/chat/engine/attachments/sentAttachments'
import { clearUnsentText, holdUnsentText } from '@/chat/engine/drafts/chatDrafts'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { endsWithSession } from '@/core/session/sessionEnd'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'

/** A message written elsewhere that a chat is to send. */
export interface ChatHandoff extends SentAttachments {
  prompt: string
  /** It was spoken; `prompt` is what was written besides. */
  voice?: VoiceRecordingResult
  scene?: string
  /** Chosen for this message; otherwise those of the chat go along. */
  skillSlugs?: readonly string[]
  targetSessionId: string
  /** Where it was written. If the app is closed before it was sent, its words come back there. */
  draftKey?: string
  /** What keeps it on the device until the chat takes it: a recording, or attachments with their words. */
  kept?: Pick<TurnKeeper, 'end'> & Partial<Pick<TurnKeeper, 'saved'>>
  /** Tells two messages with the same words apart. */
  nonce: number
}

interface ChatHandoffStore {
  /** Oldest first: a chat sends one after the other. */
  waiting: readonly ChatHandoff[]
  /** Taken by a chat, and not settled. */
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
/** Messages that the device keeps with their attachments: their words need not be kept besides. */
const keptWhole = new Set<number>()

/** Messages of one page share its draft. */
function holdWordsOf(draftKey = ''): void {
  const { sending, waiting } = useChatHandoffStore.getState()
  const messages = [...sending, ...waiting].filter(
    (message) => message.draftKey === draftKey && !keptWhole.has(message.nonce),
  )
  const words = messages.flatMap(({ prompt }) => prompt || []).join('\n\n')
  if (words) holdUnsentText(draftKey, words)
  else clearUnsentText(draftKey)
}

type HandedOver = Pick<ChatHandoff, 'prompt'> & Partial<Omit<ChatHandoff, 'nonce'>>

/** Hands a message to the home chat, or to another one. False when there is nothing to say. */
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
  holdWordsOf(draftKey)
  void message.kept?.saved?.then(() => {
    keptWhole.add(handoff.nonce)
    holdWordsOf(draftKey)
  })
  return true
}

/** The message has arrived, or its words wait in the chat that was to send it. */
export function settleChatHandoff(message: ChatHandoff): void {
  useChatHandoffStore.setState(({ waiting, sending }) => ({
    waiting: without(waiting, message),
    sending: without(sending, message),
  }))
  holdWordsOf(message.draftKey)
}

/** Proposed words come after what the user has already written; those of the last opening may still stand there. */
export function appendPromptText(input: string, prompt: string): string {
  if (input.includes(prompt)) return input
  const written = input.trimEnd()
  return written ? `${written}\n\n${prompt}` : prompt
}
