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
  /** Called if the folder no longer exists. */
  onGone: () => void
}

/** Shows the content of a drive folder in a sheet. */
export function DriveFolderSheet({ folderId, title, onClose, onGone }: DriveFolderSheetProps) {
  const [column, setColumn] = useState<HTMLElement | null>(null)
  const own = useOwnDrivePlace({ tab: 'all', folderId })
  // If the folder no longer exists, the sheet must not show the top level of the drive. The title would still be the
  // name of the folder, so the user might delete the wrong files.
  const place = { ...own, leaveFolder: () => (own.folderId === folderId ? onGone() : own.openFolder(folderId)) }
  const current = useDriveFolders(driveSpace, place.folderId).listing?.breadcrumb.at(-1)?.name
  const close = useEffectEvent(onClose)
  // The sheet covers the detail pane, so it closes when something opens there.
  useEffect(
    () => useDetailPaneStore.subscribe((now, before) => now.stack !== before.stack && isDetailPaneOpen(now) && close()),
    [],
  )
  return (
    <BottomSheet
      open
      onClose={onClose}
      // Viewers and dialogs for its files must open above this sheet.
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
