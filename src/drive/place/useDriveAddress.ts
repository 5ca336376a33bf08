import { useSearch } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'
import { isSameRoute } from '@/core/pages/routePath'
import { DEFAULT_DRIVE_TAB, isDriveTabKey } from '../tabs/driveTabs'
import type { DrivePlace } from './DrivePlace'

/** Marks a history entry that was created by opening a subfolder. The entry before it is the parent folder. */
const FOLDER_STEP = '__velmorineDriveFolder'

type Change = Partial<Record<'tab' | 'folder' | 'fileId' | 'filename', string | null>>

const isOnPage = (): boolean => isSameRoute(window.location.pathname, '/drive')

export function driveAddress(change: Change): string {
  const query = new URLSearchParams(isOnPage() ? window.location.search : '')
  for (const [name, value] of Object.entries(change))
    if (value) query.set(name, value)
    else query.delete(name)
  return `/drive${query.size ? `?${query.toString()}` : ''}`
}

/** The state of the current history entry. */
export const stateNow = (): Record<string, unknown> => ({ ...(window.history.state as object | null) })

/** Does nothing if the user has left the drive: a late response must not change the URL of another page. */
export function replaceDriveAddress(change: Change, state = stateNow()): void {
  if (isOnPage()) window.history.replaceState(state, '', driveAddress(change))
}

function replaceFolder(folder: string | null): void {
  const { [FOLDER_STEP]: _, ...state } = stateNow()
  replaceDriveAddress({ folder }, state)
}

/** Keeps the tab and the folder in the URL, so that a reload, a link and Back restore them. */
export function useDriveAddress(): DrivePlace {
  const query = new URLSearchParams(useSearch())
  const tab = query.get('tab')
  const folderId = query.get('folder') || null
  return {
    tab: isDriveTabKey(tab) ? tab : DEFAULT_DRIVE_TAB,
    folderId,
    selectTab: (next) => replaceDriveAddress({ tab: next }),
    openFolder: (folder, isBelow = false) => {
      if (!isOnPage()) return appRouter.push(driveAddress({ folder }))
      if (folder === folderId) return undefined
      return window.history.pushState({ ...stateNow(), [FOLDER_STEP]: isBelow }, '', driveAddress({ folder }))
    },
    goUp: (parentId) => {
      if (stateNow()[FOLDER_STEP] === true) appRouter.back()
      else replaceFolder(parentId)
    },
    leaveFolder: () => replaceFolder(null),
  }
}
