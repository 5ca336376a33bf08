import { FolderPlus } from 'lucide-react'
import { useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { PageVisitMarker } from '@/shell/navigation/PageVisitMarker'
import { Button } from '@/ui/form/Button'
import { Spinner } from '@/ui/page/Spinner'
import { DriveViewModeToggle } from '../files/DriveViewModeToggle'
import { DriveBreadcrumb } from '../folders/DriveBreadcrumb'
import { useDriveFolderEdits } from '../folders/useDriveFolderEdits'
import { useDriveFolders } from '../folders/useDriveFolders'
import { driveSpace } from '../tabs/driveSpace'
import { DriveTabBar } from '../tabs/DriveTabBar'
import { DriveTabPanels } from '../tabs/DriveTabPanels'
import { DEFAULT_DRIVE_TAB, type DriveTabKey } from '../tabs/driveTabs'

interface DriveBrowserProps {
  scrollContainer: HTMLElement | null
  /** A sideways swipe changes the tab, where it doesn't change something else. */
  canSwipe?: boolean
}

/** The drive, kind by kind and folder by folder. Back climbs one folder. */
export function DriveBrowser({ scrollContainer, canSwipe = false }: DriveBrowserProps) {
  const [tab, setTab] = useState<DriveTabKey>(DEFAULT_DRIVE_TAB)
  const [folderId, setFolderId] = useState<string | null>(null)
  const [summarySlot, setSummarySlot] = useState<HTMLElement | null>(null)
  const { pageActive, segmentActive } = usePageActivity()
  const { listing, isLoading, isGone, refresh } = useDriveFolders(driveSpace, folderId)
  const { onCreate, folderDialogs, ...edits } = useDriveFolderEdits(driveSpace, folderId)
  if (isGone) setFolderId(null)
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
    setFolderId(id)
    toTop()
  }
  const selectTab = (key: DriveTabKey) => {
    if (key === tab) return
    setTab(key)
    toTop()
  }
  useBackInterceptor(() => {
    if (!pageActive || !segmentActive || folderId === null) return false
    openFolder(listing?.breadcrumb.at(-2)?.id ?? null)
    return true
  })
  return (
    <>
      <PageVisitMarker pageKey={`/drive:${tab}`} />
      {folderId !== null && <DriveBreadcrumb breadcrumb={listing?.breadcrumb ?? []} onNavigate={openFolder} />}
      <div className="flex h-9 items-center gap-1 text-xs text-muted-foreground">
        <span ref={setSummarySlot} role="status" className="min-w-0 grow truncate tabular-nums" />
        {isLoading && <Spinner label="目录加载中" className="mr-2 size-4" />}
        <DriveViewModeToggle />
        <Button variant="ghost" size="sm" aria-label="新建文件夹" className="-mr-2 px-2 font-normal" onClick={onCreate}>
          <FolderPlus size={18} aria-hidden />
          <span className="max-sm:hidden">新建文件夹</span>
        </Button>
      </div>
      <div className="pt-1 pb-4">
        <DriveTabBar activeKey={tab} onSelect={selectTab} />
      </div>
      <DriveTabPanels
        activeKey={tab}
        onSwipe={canSwipe ? selectTab : undefined}
        space={driveSpace}
        folderId={folderId}
        folders={listing?.folders}
        folderActions={{ ...edits, onOpen: ({ id }) => openFolder(id) }}
        scrollContainer={scrollContainer}
        summarySlot={summarySlot}
        refreshKey={visits}
      />
      {folderDialogs}
    </>
  )
}
