import { clearChatDraft, readChatDraft } from '@/chat/engine/drafts/chatDrafts'

/**
 * What was sent is kept elsewhere by now. The composer's own copy of it would come back into the field after a reload;
 * what the user has written since stays.
 */
export function forgetSentDraft(draftKey: string): void {
  if (readChatDraft(draftKey)?.sending) clearChatDraft(draftKey)
}
