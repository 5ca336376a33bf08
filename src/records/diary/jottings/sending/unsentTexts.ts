import { clearChatDraft, readChatDraft, saveChatDraft } from '@/chat/engine/drafts/chatDrafts'
import type { JottingPlace } from '../list/jotting'

/** Words that were sent and have not arrived anywhere yet. They outlive an app that is closed meanwhile. */
export interface UnsentText extends JottingPlace {
  clientId: string
  content: string
  /** ISO time. */
  writtenAt: string
}

/** Unsent texts are kept as drafts are: for their user, on the disk at once, until the sign-out. */
const SCOPE = 'unsent-jottings'

export function readUnsentTexts(): UnsentText[] {
  try {
    return JSON.parse(readChatDraft(SCOPE)?.text ?? '[]') as UnsentText[]
  } catch {
    return []
  }
}

function write(texts: readonly UnsentText[]): void {
  if (texts.length) saveChatDraft(SCOPE, JSON.stringify(texts))
  else clearChatDraft(SCOPE)
}

export const keepUnsentText = (text: UnsentText): void => write([...readUnsentTexts(), text])
export const dropUnsentText = (clientId: string): void =>
  write(readUnsentTexts().filter((text) => text.clientId !== clientId))
