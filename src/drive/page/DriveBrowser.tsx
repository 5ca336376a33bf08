import { PageVisitMarker } from '@/shell/navigation/PageVisitMarker'
import { Spinner } from '@/ui/page/Spinner'
import { DriveViewModeToggle } from '../files/DriveViewModeToggle'
import { DriveBreadcrumb } from '../folders/DriveBreadcrumb'
import { useDrivePublish } from '../folders/DrivePublishSheet'
import { NewFolderButton } from '../folders/NewFolderButton'
import type { DrivePlace } from '../place/DrivePlace'
import { driveSpace } from '../tabs/driveSpace'
import { DriveTabBar } from '../tabs/DriveTabBar'
import { DriveTabPanels } from '../tabs/DriveTabPanels'
import type { DrivePicker } from '../tabs/MediaTab'
import { useDriveBrowsing } from './useDriveBrowsing'

interface DriveBrowserProps {
  place: DrivePlace
  scrollContainer: HTMLElement | null
  /** If true, horizontal swipes change the tab. */
  canSwipe?: boolean
  /** In a sheet, the user can open folders but not create or change them, and Back closes the sheet. */
  isInSheet?: boolean
  picker?: DrivePicker
}

/** The drive, by file type and by folder. Back goes up one folder. */
export function DriveBrowser(props: DriveBrowserProps) {
  const { place, scrollContainer, canSwipe = false, isInSheet = false, picker } = props
  const { tab, folderId } = place
  const { breadcrumb, isLoading, openFolder, goUp, selectTab, onCreate, setSummarySlot, ...browsing } =
    useDriveBrowsing({ space: driveSpace, place, scrollContainer, climbsOnBack: !isInSheet })
  const { openPublish, publishSheet } = useDrivePublish(breadcrumb)
  const onOpen = ({ id }: { id: string }) => openFolder(id)
  return (
    <>
      {!isInSheet && <PageVisitMarker pageKey={tab === 'all' ? '/notes:assets' : `/drive:${tab}`} />}
      {folderId !== null && <DriveBreadcrumb breadcrumb={breadcrumb} onNavigate={openFolder} onGoUp={goUp} />}
      <div data-keep-clear className="flex h-9 items-center gap-1 text-xs text-muted-foreground">
        <span ref={setSummarySlot} role="status" className="min-w-0 grow truncate tabular-nums" />
        {isLoading && <Spinner label="目录加载中" className="mr-2 size-4" />}
        <DriveViewModeToggle />
        {!isInSheet && <NewFolderButton onClick={onCreate} />}
      </div>
      <div className="@container pt-1 pb-4">
        <DriveTabBar activeKey={tab} onSelect={selectTab} />
      </div>
      <DriveTabPanels
        activeKey={tab}
        onSwipe={canSwipe ? selectTab : undefined}
        folderActions={isInSheet ? { onOpen } : { ...browsing.folderEdits, onOpen, onPublish: openPublish }}
        picker={picker}
        {...browsing.tabs}
      />
      {browsing.folderDialogs}
      {publishSheet}
    </>
  )
}
