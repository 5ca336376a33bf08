import type { ReactNode } from 'react'
import { toast } from 'sonner'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import type { UploadRecord } from '@/core/upload/uploadRequest'
import { filePlayerAddress } from '@/media/audio/playerAddress'
import { openImageViewer } from '@/media/viewer/openImageViewer'
import { useOpenWebPage } from '@/previews/webpages/webPageLinks'
import type { DriveItem } from '@/services/driveApi'
import { useFileOpener } from '../open/useFileOpener'
import { useVideoOpener } from '../open/useVideoOpener'
import { driveAddress } from '../place/useDriveAddress'
import { driveSpace } from '../tabs/driveSpace'
import type { DriveTabKey } from '../tabs/driveTabs'

interface UploadedFileView {
  /** `tab` decides how the file is opened. */
  view: (tab: DriveTabKey, record: UploadRecord) => void
  /** Must be rendered by the caller. */
  overlays: ReactNode
}

/** Opens a file that has just been uploaded or that the page's URL names. */
export function useUploadedFileView(): UploadedFileView {
  const { play, player } = useVideoOpener(driveSpace)
  const { openFile, fileSheets } = useFileOpener(driveSpace)
  const openPage = useOpenWebPage()
  const isOnView = useIsOnView()

  const view = (tab: DriveTabKey, record: UploadRecord) => {
    const { id, url, mimeType = '', size = 0, webPage } = record
    const filename = record.filename?.trim() || '文件'
    const { token, title } = (webPage ?? {}) as { token?: string; title?: string }
    if (tab === 'webpages' ? !token : !url) {
      appLogger.warn('[Drive] 上传结果缺少可查看地址，跳过「查看」', { fileId: id })
      toast.error('文件已上传，但暂时无法打开，请刷新网盘列表查看')
    } else if (tab === 'webpages') openPage({ token: token!, title: title || filename })
    else if (tab === 'audios') appRouter.push(filePlayerAddress(id, { autoPlay: true }))
    else if (tab === 'images')
      openImageViewer(url, [url], { metadata: { fileId: id, filename, mimeType, size, sourceUrl: url } })
    // The user may press the toast's button after leaving the drive. Then the drive is opened again, and opens the file
    // that the URL names.
    else if (!isOnView.current) appRouter.push(driveAddress({ tab, fileId: id, filename }))
    else {
      const item = { ...record, filename, mimeType, size } as unknown as DriveItem
      void (tab === 'videos' ? play(item) : openFile(item))
    }
  }
  return {
    view,
    overlays: (
      <>
        {player}
        {fileSheets}
      </>
    ),
  }
}
