import { useEffect, useEffectEvent, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import type { DriveSpace } from '../files/DriveSpace'
import { useDriveFolderEdits } from '../folders/useDriveFolderEdits'
import { useDriveFolders } from '../folders/useDriveFolders'
import type { DrivePlace } from '../place/DrivePlace'
import type { DriveTabKey } from '../tabs/driveTabs'

interface DriveBrowsingOptions {
  space: DriveSpace
  place: DrivePlace
  scrollContainer: HTMLElement | null
  /** Back goes up one folder. In a sheet, Back closes the sheet instead. */
  climbsOnBack?: boolean
}

/** The open folder of the drive or the private space, with everything to navigate from there. */
export function useDriveBrowsing({ space, place, scrollContainer, climbsOnBack = true }: DriveBrowsingOptions) {
  const { tab, folderId } = place
  const { pageActive, segmentActive } = usePageActivity()
  const { listing, isLoading, isGone, hasFailed, refresh } = useDriveFolders(space, folderId)
  const { onCreate, folderDialogs, ...edits } = useDriveFolderEdits(space, folderId)
  const [summarySlot, setSummarySlot] = useState<HTMLElement | null>(null)

  const leave = useEffectEvent(place.leaveFolder)
  useEffect(() => {
    if (isGone) leave()
  }, [isGone])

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
    if (!climbsOnBack || !pageActive || !segmentActive || folderId === null) return false
    goUp()
    return true
  })
  return {
    breadcrumb: listing?.breadcrumb ?? [],
    isLoading,
    openFolder,
    goUp,
    selectTab,
    onCreate,
    folderEdits: edits,
    folderDialogs,
    /** Ref of the element in which the active tab shows how many files it has. */
    setSummarySlot,
    /** Props for all tabs. */
    tabs: {
      space,
      folderId,
      folders: listing?.folders,
      isLoadingFolders: isLoading,
      onRetryFolders: hasFailed ? () => void refresh() : undefined,
      onShowPages: () => selectTab('webpages'),
      scrollContainer,
      summarySlot,
    },
  }
}
