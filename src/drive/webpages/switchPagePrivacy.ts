import { toast } from 'sonner'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { DriveItem } from '@/services/driveApi'

/** Moves web pages into or out of the private space. Shows the result to the user and returns the moved pages. */
export async function switchPagePrivacy(
  verb: '加入' | '移出',
  pages: readonly DriveItem[],
  send: (page: DriveItem) => Promise<unknown>,
): Promise<DriveItem[]> {
  const results = await Promise.allSettled(pages.map(send))
  const moved = pages.filter((_, at) => results[at]?.status === 'fulfilled')
  const failed = results.find((result) => result.status === 'rejected')
  if (failed) {
    appLogger.error('[Drive] 切换网页隐私失败', { error: failureText(failed.reason) })
    toast.error(failed.reason instanceof UnknownOutcome ? failed.reason.message : `${verb}隐私空间失败，请重试`)
  } else toast.success(`已${verb}隐私空间（${moved.length} 项）`)
  return moved
}
