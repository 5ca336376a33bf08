import { Capacitor } from '@capacitor/core'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { getPlatformName, isNativeApp } from '@/core/platform/platform'
import { readNativeFile } from '@/core/platform/readNativeFile'
import { buildDirectoryTree, isNativePickedFile, type DirectoryTree, type UploadSource } from './DirectoryTree'

/** Web views on Android can't pick folders, so the phone app has its own folder picker there. */
export const isNativeFolderPickerAvailable = (): boolean =>
  isNativeApp() && getPlatformName() === 'android' && Capacitor.isPluginAvailable('FolderPicker')

/** Returns null if the user cancels. */
export async function pickNativeDirectoryTree(): Promise<DirectoryTree | null> {
  try {
    const { name, sessionId, files } = await nativePlugins.folderPicker.pickFolder()
    const sources = files.map(({ mimeType, ...file }) => ({ ...file, kind: 'native' as const, type: mimeType }))
    return { ...buildDirectoryTree(sources, name), nativeSessionId: sessionId }
  } catch (failure) {
    const error = failureText(failure)
    if (/cancel/i.test(error)) return null
    appLogger.warn('[FolderPicker] 选择文件夹失败', { error })
    throw failure
  }
}

/** Copies a file from a picked folder: browsers would upload the original with its path as file name. */
export const toUploadFile = async (source: UploadSource): Promise<File> =>
  isNativePickedFile(source)
    ? readNativeFile({ ...source, mimeType: source.type }, '文件')
    : new File([source], source.name, { type: source.type, lastModified: source.lastModified })

/** Lets the phone delete its copies of the files. */
export async function releaseNativeDirectoryTree(tree: DirectoryTree): Promise<void> {
  const { nativeSessionId: sessionId } = tree
  if (!sessionId) return
  delete tree.nativeSessionId
  try {
    await nativePlugins.folderPicker.clearFolder({ sessionId })
  } catch (failure) {
    appLogger.warn('[FolderPicker] 清理临时目录失败', { error: failureText(failure), sessionId })
  }
}
