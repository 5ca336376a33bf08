import { Package } from 'lucide-react'
import { useEffect, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { formatFileSize } from '@/core/text/formatFileSize'
import { installApkFromFileMessage, isAndroidNative } from '@/media/files/fileActions'
import { previewNameOf } from '@/media/files/previewNameOf'
import type { DriveItem } from '@/services/driveApi'
import { hasApkExtension, isApkMimeType } from '@/shell/pane/installerPackages'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { lazySheet } from '@/ui/overlays/lazySheet'
import type { DriveSpace } from '../files/DriveSpace'
import { useFileAddress } from './useFileAddress'

const FilePreviewSheet = lazySheet(async () => (await import('@/previews/sheet/FilePreviewSheet')).FilePreviewSheet)

interface FileOpener {
  openFile: (item: DriveItem) => Promise<void>
  /** Must be rendered by the caller. */
  fileSheets: ReactNode
}

/** Opens a document in the preview. On Android an APK file is installed instead, after a confirmation. */
export function useFileOpener(space: DriveSpace): FileOpener {
  const [shown, setShown] = useState<{ item: DriveItem; url: string }>()
  const [apk, setApk] = useState<DriveItem>()
  const [isFetching, setIsFetching] = useState(false)
  // Loads the code of the preview in advance, because the preview must also open offline.
  useEffect(() => FilePreviewSheet.preload(), [])

  const addressOf = useFileAddress(space)
  const openFile = async (item: DriveItem) => {
    const isInstaller = hasApkExtension(item.filename) || isApkMimeType(item.mimeType)
    if (isInstaller && isAndroidNative() && !space.isPrivate) {
      if (!isFetching) setApk(item)
      return
    }
    try {
      const url = await addressOf(item)
      if (url !== undefined) setShown({ item, url })
    } catch (failure) {
      appLogger.error('[Drive-File] 解密隐私文档失败', { fileId: item.id, error: failureText(failure) })
    }
  }
  const install = async ({ id, filename }: DriveItem) => {
    setApk(undefined)
    setIsFetching(true)
    const notice = toast.loading('正在下载安装包…')
    await installApkFromFileMessage(id, filename || 'install.apk')
    toast.dismiss(notice)
    setIsFetching(false)
  }
  const fileSheets = (
    <>
      {shown && (
        <FilePreviewSheet
          open
          onClose={() => setShown(undefined)}
          fileId={shown.item.id}
          filename={previewNameOf(shown.item)}
          fileUrl={shown.url}
          fileSize={shown.item.size}
          vaultMode={space.isPrivate}
        />
      )}
      {apk && <ApkInstallSheet apk={apk} onClose={() => setApk(undefined)} onConfirm={() => void install(apk)} />}
    </>
  )
  return { openFile, fileSheets }
}

interface ApkInstallSheetProps {
  apk: DriveItem
  onClose: () => void
  onConfirm: () => void
}

const ApkInstallSheet = ({ apk, onClose, onConfirm }: ApkInstallSheetProps) => (
  <BottomSheet
    open
    onClose={onClose}
    title="安装应用"
    footer={
      <>
        <Button variant="outline" className="flex-1" onClick={onClose}>
          取消
        </Button>
        <Button className="flex-1" onClick={onConfirm}>
          下载并安装
        </Button>
      </>
    }
  >
    <div className="flex items-center gap-3">
      <span className="grid size-11 shrink-0 place-items-center rounded-inner bg-fill">
        <Package size={20} aria-hidden />
      </span>
      <div className="min-w-0">
        <p className="truncate text-sm">{apk.filename || '安装包'}</p>
        <p className="text-xs text-muted-foreground">
          {typeof apk.size === 'number' && `${formatFileSize(apk.size)} · `}
          将先从网盘下载安装包，下载完成后调起系统安装器
        </p>
      </div>
    </div>
  </BottomSheet>
)
