import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { DirectoryTree } from '@/services/uploads/folders/DirectoryTree'
import { isNativeFolderPickerAvailable, pickNativeDirectoryTree } from '@/services/uploads/folders/nativeFolders'
import { earlyToast } from '@/ui/overlays/earlyToast'

export const FOLDERS_UNSUPPORTED = '当前浏览器不支持选择文件夹，请改用拖拽或粘贴'

/**
 * Lets the user choose a folder. In the phone app, `take` is called with the folder. In a browser, `take` isn't called,
 * and the caller has to handle the `change` event of `input`.
 */
export async function pickFolder(
  input: HTMLInputElement | null,
  take: (folder: DirectoryTree) => void,
  unsupported = FOLDERS_UNSUPPORTED,
): Promise<void> {
  if (!isNativeFolderPickerAvailable()) {
    if (input && 'webkitdirectory' in input) input.click()
    else earlyToast.info(unsupported)
    return
  }
  const id = 'reading-folder'
  earlyToast.loading('正在读取文件夹…', { id })
  try {
    const folder = await pickNativeDirectoryTree()
    if (folder) take(folder)
  } catch (failure) {
    appLogger.error('[Chat] 原生文件夹读取失败', { error: failureText(failure) })
    earlyToast.error('读取文件夹失败，请重试')
  } finally {
    earlyToast.dismiss(id)
  }
}
