import { earlyToast } from '@/ui/overlays/earlyToast'
import { requestChatDraftRestore, returnOnlyCopy } from '../drafts/chatDrafts'

const NOTICE = { id: 'turn-not-arrived' }

/** A turn never arrived: its words go back to where they were written. True when they stand there again. */
export async function restoreDraftAfterFailure(
  scope: string,
  text: string,
  { isTold = false, isOnlyCopy = false } = {},
): Promise<boolean> {
  if (!text.trim()) return false
  const isBack = isOnlyCopy ? await returnOnlyCopy(scope, text) : requestChatDraftRestore(scope, text)
  if (!isTold) earlyToast.error(isBack ? '发送失败，内容已保留在输入框' : '发送失败，请重试', NOTICE)
  return isBack
}

/** The server had heard it after all. */
export const takeBackFailureNotice = (): void => earlyToast.dismiss(NOTICE.id)
