import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { DriveItem } from '@/services/driveApi'
import type { DriveSpace } from '../files/DriveSpace'
import { pauseBetweenDownloads } from '../files/useDriveDownloadMany'

/**
 * Saves web pages one by one and stops at the first failure. Returns the ids of the saved ones. There is no success
 * toast: the browser shows its download, the phone its share sheet.
 */
export async function downloadPages(pages: readonly DriveItem[], save: DriveSpace['save']): Promise<string[]> {
  const saved: string[] = []
  for (const page of pages) {
    if (saved.length) await pauseBetweenDownloads()
    try {
      await save(page, page.filename)
    } catch (failure) {
      appLogger.error('[Drive] 下载网页失败', { error: failureText(failure) })
      toast.error('下载失败，请重试')
      break
    }
    saved.push(page.id)
  }
  return saved
}
