import { useState } from 'react'
import { DEFAULT_DRIVE_TAB, type DriveTabKey } from '../tabs/driveTabs'

/** The open tab and folder of the drive, and how to change them. */
export interface DrivePlace {
  tab: DriveTabKey
  /** Null is the top level. */
  folderId: string | null
  selectTab: (tab: DriveTabKey) => void
  /** `isBelow`: the folder is inside the open one, so Back has to return to the open one. */
  openFolder: (folderId: string | null, isBelow?: boolean) => void
  goUp: (parentId: string | null) => void
  /** Called when the open folder no longer exists. */
  leaveFolder: () => void
}

export interface DriveLocation {
  tab: DriveTabKey
  folderId: string | null
  /** The folder from which the user has opened this subfolder. */
  openedFrom?: string | null
}

export const DRIVE_START: DriveLocation = { tab: DEFAULT_DRIVE_TAB, folderId: null }

/** Creates a `DrivePlace` that isn't kept in the URL. */
export const drivePlaceOf = (at: DriveLocation, go: (change: Partial<DriveLocation>) => void): DrivePlace => ({
  ...at,
  selectTab: (tab) => go({ tab }),
  openFolder: (folderId, isBelow) => go({ folderId, openedFrom: isBelow ? at.folderId : null }),
  // Until the open folder is loaded, `parentId` is null.
  goUp: (parentId) => go({ folderId: parentId ?? at.openedFrom ?? null, openedFrom: null }),
  leaveFolder: () => go({ folderId: null }),
})

/** The `DrivePlace` of a screen that starts at the same folder at every visit. */
export function useOwnDrivePlace(start: DriveLocation): DrivePlace {
  const [at, setAt] = useState(start)
  return drivePlaceOf(at, (change) => setAt({ ...at, ...change }))
}
