import { createContext, use } from 'react'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'

interface Composer {
  text: string
  setText: (text: string) => void
  /** The attachments of the next message; undefined where only text can be sent. */
  attachments?: ChatAttachments
  /** A reply is streaming or files are being uploaded, so nothing can be sent. */
  isBusy: boolean
  /** A recording is being turned into text. */
  isTranscribing: boolean
  focus: () => void
  /** Undefined while sending is disabled. */
  send?: () => void
}

export const ComposerContext = createContext<Composer | null>(null)

/** For components inside a `ChatComposer`, such as chips, the large editor and drive files. */
export function useComposer(): Composer {
  const composer = use(ComposerContext)
  if (!composer) throw new Error('useComposer must be used inside a ChatComposer')
  return composer
}
