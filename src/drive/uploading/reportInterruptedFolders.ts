import { toast } from 'sonner'
import { appRouter } from '@/core/navigation/appRouter'
import { takeInterruptedFolders } from '@/services/uploads/folders/unfinishedFolders'
import { driveAddress } from '../place/useDriveAddress'

/**
 * Reports folder uploads that ended because the browser was closed. The folders themselves don't show what is missing.
 */
export async function reportInterruptedFolders(): Promise<void> {
  for (const { folderId, name, done, total } of await takeInterruptedFolders())
    toast.warning(`「${name}」没有传完：${total} 个文件到了 ${done} 个`, {
      duration: Infinity,
      action: { label: '查看', onClick: () => appRouter.push(driveAddress({ folder: folderId })) },
    })
}
