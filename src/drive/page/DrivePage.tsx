/*
 * Lays out the drive as a page of its own, with the open tab and folder read from the URL.
 * DrivePage gets the place from useDriveAddress and hands it to the drop zone, the upload button
 * and the browser, so they act on the same folder. LinkedFile reads the same URL separately and
 * handles a file id in it, and the two components share no other state. The scrolling element
 * reaches scroll restoration, the pull gesture and the browser through one state value.
 */
import { Lock, WifiOff } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { toast } from 'sonner'
import { useSearch } from 'wouter/use-browser-location'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { UploadApi } from '@/services/UploadApi'
import { Button } from '@/ui/form/Button'
import { VelmorineDrive } from '@/ui/icons/brandIcons'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { replaceDriveAddress, useDriveAddress } from '../place/useDriveAddress'
import { useScrollRestoration } from '../place/useScrollRestoration'
import { DriveDropZone } from '../uploading/DriveDropZone'
import { DriveUploadButton } from '../uploading/DriveUploadButton'
import { useUploadedFileView } from '../uploading/useUploadedFileView'
import { DriveBrowser } from './DriveBrowser'
import { PullToVault } from './PullToVault'
import { StorageUsageBar } from './StorageUsageBar'

export function DrivePage() {
  // This is state and not a plain ref because the element doesn't exist during the first render.
  // Setting it renders again, and the effect in useScrollRestoration, which returns early on null,
  // then runs with the real element.
  const [column, setColumn] = useState<HTMLElement | null>(null)
  const place = useDriveAddress()
  useScrollRestoration(column)
  const isOnline = useOnlineStatus()
  // The mobile and the desktop header both take this element, just as both take `upload` from the
  // render function below.
  const search = <HeaderSearchButton onClick={() => appRouter.push('/search')} />
  return (
    <DriveDropZone folderId={place.folderId}>
      <PageLayout
        fullHeight
        contentRef={setColumn}
        contentClassName="overflow-x-hidden"
        header={
          <DriveUploadButton place={place}>
            {(upload) => (
              <>
                <MobileTabHeader
                  sticky
                  title="网盘"
                  rightSlot={
                    <>
                      {upload}
                      {search}
                    </>
                  }
                />
                <DesktopPageHeader
                  sticky
                  title="网盘"
                  leading={<VelmorineDrive size={20} className="mr-1 shrink-0" />}
                  onBack={() => navigateBack(appRouter)}
                  actions={
                    <>
                      <Button
                        variant="secondary"
                        size="sm"
                        aria-label="进入隐私空间"
                        className="mr-1 font-normal"
                        onClick={() => appRouter.push('/private')}
                      >
                        <Lock size={16} aria-hidden />
                        隐私空间
                      </Button>
                      {upload}
                      {search}
                    </>
                  }
                />
              </>
            )}
          </DriveUploadButton>
        }
      >
        <PageContainer maxWidth="desktop" className="grow pt-1 pb-[calc(var(--safe-area-bottom)+2rem)]">
          <PullToVault scrollContainer={column}>
            <StorageUsageBar />
            {!isOnline && (
              <p className="mt-3 flex gap-2 rounded-control bg-warning-soft px-3 py-2.5 text-xs text-warning">
                <WifiOff size={16} aria-hidden className="shrink-0" />
                离线模式：仅显示已缓存的网盘列表与文件；看过的视频、音频可直接从本地缓存播放。
              </p>
            )}
            <div className="pt-2">
              <DriveBrowser place={place} scrollContainer={column} canSwipe />
            </div>
          </PullToVault>
        </PageContainer>
      </PageLayout>
      <LinkedFile />
    </DriveDropZone>
  )
}

/** Opens the file that the URL names, and then removes the file's id and name from the URL. */
function LinkedFile() {
  // useSearch subscribes to the query string, so this component renders again when the effect
  // below removes the parameters. `fileId` is then empty and the effect has nothing left to do.
  const query = new URLSearchParams(useSearch())
  const { tab } = useDriveAddress()
  const { view, overlays } = useUploadedFileView()
  const asked = query.get('fileId') ?? ''
  // Only letters, digits, underscores and hyphens pass. An id such as `a/b` becomes an empty
  // string, which the effect treats like a missing id: no request, no message, and the URL stays
  // as it is.
  const fileId = /^[\w-]+$/.test(asked) ? asked : ''
  // As an effect event, this reads the tab and the file name when the response arrives. Neither
  // has to be a dependency, so changing the tab during the request doesn't start a second one.
  const open = useEffectEvent((url: string) => {
    // Images and videos keep their own kind. Any other tab, such as `webpages`, opens the file as
    // `files`.
    const kind = tab === 'images' || tab === 'videos' ? tab : 'files'
    view(kind, { id: fileId, url, filename: query.get('filename') ?? undefined })
  })
  useEffect(() => {
    if (!fileId) return undefined
    // Belongs to one run of the effect. Once the cleanup clears it, a late response can't open a
    // file, show an error or remove a newer id from the URL. While it is set, `finally` clears the
    // URL after a failure too, so a reload doesn't ask for the same file again.
    let isWanted = true
    UploadApi.getFileUrl(fileId)
      .then(
        ({ url }) => isWanted && open(url),
        () => isWanted && toast.error('暂时无法打开这个文件'),
      )
      .finally(() => isWanted && replaceDriveAddress({ fileId: null, filename: null }))
    return () => {
      isWanted = false
    }
  }, [fileId])
  return overlays
}
