import { createContext, use } from 'react'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'

interface Composer {
  text: string
  setText: (text: string) => void
  /** What waits to be sent along; nothing where only text is taken. */
  attachments?: ChatAttachments
  /** An answer or an upload is under way: sending waits. */
  isBusy: boolean
  /** A recording is being turned into text. */
  isTranscribing: boolean
  focus: () => void
  /** Missing where nothing may be sent. */
  send?: () => void
}

export const ComposerContext = createContext<Composer | null>(null)

/** For what stands in a composer's slots: chips, a larger editor, files of the drive. */
export function useComposer(): Composer {
  const composer = use(ComposerContext)
  if (!composer) throw new Error('useComposer belongs into a ChatComposer')
  return composer
}
