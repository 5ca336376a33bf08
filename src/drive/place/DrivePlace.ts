import { useState } from 'react'
import { DEFAULT_DRIVE_TAB, type DriveTabKey } from '../tabs/driveTabs'

/** Where one is in the drive, and how one goes on from there. */
export interface DrivePlace {
  tab: DriveTabKey
  /** Null is the top level. */
  folderId: string | null
  selectTab: (tab: DriveTabKey) => void
  /** `isBelow`: it lies in the open folder, so Back has to lead there again. */
  openFolder: (folderId: string | null, isBelow?: boolean) => void
  goUp: (parentId: string | null) => void
  /** The open folder is gone. */
  leaveFolder: () => void
}

export interface DriveWhereabouts {
  tab: DriveTabKey
  folderId: string | null
}

export const DRIVE_START: DriveWhereabouts = { tab: DEFAULT_DRIVE_TAB, folderId: null }

/** For a place that is kept without an address. */
export const drivePlaceOf = (at: DriveWhereabouts, go: (change: Partial<DriveWhereabouts>) => void): DrivePlace => ({
  ...at,
  selectTab: (tab) => go({ tab }),
  openFolder: (folderId) => go({ folderId }),
  goUp: (folderId) => go({ folderId }),
  leaveFolder: () => go({ folderId: null }),
})

/** For screens on which every visit begins anew. */
export function useOwnDrivePlace(start: DriveWhereabouts): DrivePlace {
  const [at, setAt] = useState(start)
  return drivePlaceOf(at, (change) => setAt({ ...at, ...change }))
}
