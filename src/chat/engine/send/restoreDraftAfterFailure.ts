import { earlyToast } from '@/ui/overlays/earlyToast'
import { requestChatDraftRestore, restoreFailedText } from '../drafts/chatDrafts'

const NOTICE = { id: 'turn-not-arrived' }

/**
 * Puts the text of a turn that could not be sent back into its composer, and tells the user. Resolves to true if the
 * composer has the text again.
 */
export async function restoreDraftAfterFailure(
  scope: string,
  text: string,
  { isFailureShown = false, isOnlyCopy = false } = {},
): Promise<boolean> {
  if (!text.trim()) return false
  const isBack = isOnlyCopy ? await restoreFailedText(scope, text) : requestChatDraftRestore(scope, text)
  if (!isFailureShown) earlyToast.error(isBack ? '发送失败，内容已保留在输入框' : '发送失败，请重试', NOTICE)
  return isBack
}

/** Hides the error message: the server has received the turn after all. */
export const takeBackFailureNotice = (): void => earlyToast.dismiss(NOTICE.id)
