import { clearChatDraft, saveChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { readJsonDraft } from '@/chat/engine/drafts/readJsonDraft'
import type { JottingPlace } from '../list/jotting'

/**
 * A text that is being sent and that neither the server nor this device's database has yet. It is kept here, so that
 * closing the app doesn't lose it.
 */
export interface UnsentText extends JottingPlace {
  clientId: string
  content: string
  /** ISO time. */
  writtenAt: string
}

/** Unsent texts are stored like drafts: separately for each user, without delay, and only until sign-out. */
const SCOPE = 'unsent-jottings'

export const readUnsentTexts = (): UnsentText[] => readJsonDraft<UnsentText[]>(SCOPE) ?? []

function write(texts: readonly UnsentText[]): void {
  if (texts.length) saveChatDraft(SCOPE, JSON.stringify(texts))
  else clearChatDraft(SCOPE)
}

export const keepUnsentText = (text: UnsentText): void => write([...readUnsentTexts(), text])
export const dropUnsentText = (clientId: string): void =>
  write(readUnsentTexts().filter((text) => text.clientId !== clientId))
