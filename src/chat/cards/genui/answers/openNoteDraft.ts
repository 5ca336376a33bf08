import { toast } from 'sonner'
import { readChatDraft, requestChatDraftRestore } from '@/chat/engine/drafts/chatDrafts'
import { routeScopeKey } from '@/chat/engine/scopeKeys'
import { appRouter } from '@/core/navigation/appRouter'
import { copyWithToast } from '@/ui/form/copyWithToast'

/**
 * Opens the jottings and puts a text into their composer. If the user has already begun a draft there, the draft is
 * kept, and a toast offers to copy the text.
 */
export function openNoteDraft(text: string): void {
  const scope = routeScopeKey('/notes')
  const draft = readChatDraft(scope)
  const isTaken = draft ? !draft.sending && draft.text === text : requestChatDraftRestore(scope, text)
  if (!isTaken)
    toast.info('随记里已有草稿，已保留原内容', {
      action: { label: '复制这条随记', onClick: () => void copyWithToast(text) },
    })
  appRouter.push('/notes?seg=timeline')
}
