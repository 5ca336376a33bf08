import { openExternalUrl } from '@/core/navigation/externalUrl'
import { openBlobExternally, openFileMessageExternally } from '../files/fileActions'
import { useFileShareSheet, type FileShare } from './useFileShareSheet'

interface FileShareOptions {
  fileId: string
  filename: string
  /** The archive entry that is open in the preview. */
  activeEntry?: Blob | null
  entryFileName?: string
  vaultMode?: boolean
  fileUrl?: string
  /** Whether the file is a web page, which is opened in the browser instead of another app. */
  isOpenInBrowserKind?: boolean
  previewOpen?: boolean
  disabled?: boolean
}

/** The share actions of a file preview: share the file itself, or export the archive entry that is open in it. */
export function useFileShare(options: FileShareOptions): FileShare & { exportEntry: () => Promise<void> } {
  const { fileId, activeEntry, entryFileName, vaultMode, fileUrl, isOpenInBrowserKind, previewOpen, disabled } = options
  const filename = activeEntry ? (entryFileName ?? options.filename) : options.filename
  const share = useFileShareSheet({
    fileId,
    filename,
    disabled: disabled || vaultMode || Boolean(activeEntry),
    parentOpen: previewOpen,
    onShareExternal: () =>
      isOpenInBrowserKind && fileUrl ? openExternalUrl(fileUrl) : openFileMessageExternally(fileId, filename),
    externalHint: isOpenInBrowserKind ? '用默认浏览器打开（App 调系统浏览器 / Web 新标签页）' : undefined,
  })
  return {
    ...share,
    exportEntry: async () => {
      if (activeEntry) await openBlobExternally(activeEntry, filename)
    },
  }
}
