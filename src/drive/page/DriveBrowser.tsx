import { FolderPlus } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { PageVisitMarker } from '@/shell/navigation/PageVisitMarker'
import { Button } from '@/ui/form/Button'
import { Spinner } from '@/ui/page/Spinner'
import { DriveViewModeToggle } from '../files/DriveViewModeToggle'
import { DriveBreadcrumb } from '../folders/DriveBreadcrumb'
import { useDrivePublish } from '../folders/DrivePublishSheet'
import { useDriveFolderEdits } from '../folders/useDriveFolderEdits'
import { useDriveFolders } from '../folders/useDriveFolders'
import type { DrivePlace } from '../place/DrivePlace'
import { driveSpace } from '../tabs/driveSpace'
import { DriveTabBar } from '../tabs/DriveTabBar'
import { DriveTabPanels } from '../tabs/DriveTabPanels'
import type { DriveTabKey } from '../tabs/driveTabs'
import type { DrivePicker } from '../tabs/MediaTab'

interface DriveBrowserProps {
  place: DrivePlace
  scrollContainer: HTMLElement | null
  /** A sideways swipe changes the tab, where it doesn't change something else. */
  canSwipe?: boolean
  /** Within a sheet folders are only opened, and Back closes the sheet. */
  isInSheet?: boolean
  picker?: DrivePicker
}

/** The drive, kind by kind and folder by folder. Back climbs one folder. */
export function DriveBrowser(props: DriveBrowserProps) {
  const { place, scrollContainer, canSwipe = false, isInSheet = false, picker } = props
  const { tab, folderId } = place
  const [summarySlot, setSummarySlot] = useState<HTMLElement | null>(null)
  const { pageActive, segmentActive } = usePageActivity()
  const { listing, isLoading, isGone, refresh } = useDriveFolders(driveSpace, folderId)
  const { onCreate, folderDialogs, ...edits } = useDriveFolderEdits(driveSpace, folderId)
  const { openPublish, publishSheet } = useDrivePublish(listing?.breadcrumb ?? [])
  const leave = useEffectEvent(place.leaveFolder)
  useEffect(() => {
    if (isGone) leave()
  }, [isGone])
  const [visits, setVisits] = useState(0)
  useRefreshOnFocus({
    active: true,
    onRefresh: () => {
      void refresh()
      setVisits(visits + 1)
    },
  })

  const toTop = () => scrollContainer?.scrollTo({ top: 0, behavior: 'instant' })
  const openFolder = (id: string | null) => {
    place.openFolder(
      id,
      listing?.folders.some((folder) => folder.id === id),
    )
    toTop()
  }
  const goUp = () => {
    place.goUp(listing?.breadcrumb.at(-2)?.id ?? null)
    toTop()
  }
  const selectTab = (key: DriveTabKey) => {
    if (key === tab) return
    place.selectTab(key)
    toTop()
  }
  useBackInterceptor(() => {
    if (isInSheet || !pageActive || !segmentActive || folderId === null) return false
    goUp()
    return true
  })
  const folderActions = { onOpen: ({ id }: { id: string }) => openFolder(id) }
  return (
    <>
      {!isInSheet && <PageVisitMarker pageKey={tab === 'all' ? '/notes:assets' : `/drive:${tab}`} />}
      {folderId !== null && (
        <DriveBreadcrumb breadcrumb={listing?.breadcrumb ?? []} onNavigate={openFolder} onGoUp={goUp} />
      )}
      <div data-keep-clear className="flex h-9 items-center gap-1 text-xs text-muted-foreground">
        <span ref={setSummarySlot} role="status" className="min-w-0 grow truncate tabular-nums" />
        {isLoading && <Spinner label="目录加载中" className="mr-2 size-4" />}
        <DriveViewModeToggle />
        {!isInSheet && (
          <Button
            variant="ghost"
            size="sm"
            aria-label="新建文件夹"
            className="-mr-2 px-2 font-normal"
            onClick={onCreate}
          >
            <FolderPlus size={18} aria-hidden />
            <span className="max-sm:hidden">新建文件夹</span>
          </Button>
        )}
      </div>
      <div className="@container pt-1 pb-4">
        <DriveTabBar activeKey={tab} onSelect={selectTab} />
      </div>
      <DriveTabPanels
        activeKey={tab}
        onSwipe={canSwipe ? selectTab : undefined}
        space={driveSpace}
        folderId={folderId}
        folders={listing?.folders}
        folderActions={isInSheet ? folderActions : { ...edits, ...folderActions, onPublish: openPublish }}
        picker={picker}
        scrollContainer={scrollContainer}
        summarySlot={summarySlot}
        refreshKey={visits}
      />
      {folderDialogs}
      {publishSheet}
    </>
  )
}
