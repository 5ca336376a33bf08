import { useEffect, useEffectEvent, useState } from 'react'
import { isDetailPaneOpen, useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { useDriveFolders } from '../folders/useDriveFolders'
import { DriveBrowser } from '../page/DriveBrowser'
import { useOwnDrivePlace } from '../place/DrivePlace'
import { driveSpace } from '../tabs/driveSpace'

interface DriveFolderSheetProps {
  folderId: string
  title: string
  onClose: () => void
  /** The folder was deleted meanwhile. */
  onGone: () => void
}

/** What lies in a folder of the drive, to look at. */
export function DriveFolderSheet({ folderId, title, onClose, onGone }: DriveFolderSheetProps) {
  const [column, setColumn] = useState<HTMLElement | null>(null)
  const own = useOwnDrivePlace({ tab: 'all', folderId })
  // The top of the drive, under this folder's name, would offer other files for deletion.
  const place = { ...own, leaveFolder: () => (own.folderId === folderId ? onGone() : own.openFolder(folderId)) }
  const current = useDriveFolders(driveSpace, place.folderId).listing?.breadcrumb.at(-1)?.name
  const close = useEffectEvent(onClose)
  // The pane lies under the sheet.
  useEffect(
    () => useDetailPaneStore.subscribe((now, before) => now.stack !== before.stack && isDetailPaneOpen(now) && close()),
    [],
  )
  return (
    <BottomSheet
      open
      onClose={onClose}
      // What is opened or done with its files lies above it.
      layerClassName="z-overlay"
      className="not-data-[sheet-presentation=drawer]:h-[82dvh] not-data-[sheet-presentation=drawer]:max-h-[88dvh]"
      contentRef={setColumn}
      title={title.trim() || '目录内容'}
      subtitle={current ? `正在查看「${current}」` : '浏览目录内容，点击文件即可查看'}
    >
      <DriveBrowser isInSheet canSwipe place={place} scrollContainer={column} />
    </BottomSheet>
  )
}
