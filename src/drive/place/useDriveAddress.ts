import { useSearch } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'
import { isSameRoute } from '@/core/pages/routePath'
import { DEFAULT_DRIVE_TAB, isDriveTabKey } from '../tabs/driveTabs'
import type { DrivePlace } from './DrivePlace'

/** Marks a step in the history that leads from a folder into one that lies in it: one step back is its parent. */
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

/** What this step of the history keeps. */
export const stateNow = (): Record<string, unknown> => ({ ...(window.history.state as object | null) })

/** Not for an answer that comes when the user is elsewhere: it would change that page's address. */
export function replaceDriveAddress(change: Change, state = stateNow()): void {
  if (isOnPage()) window.history.replaceState(state, '', driveAddress(change))
}

function replaceFolder(folder: string | null): void {
  const { [FOLDER_STEP]: _, ...state } = stateNow()
  replaceDriveAddress({ folder }, state)
}

/** Tab and folder stand in the address, so that a reload, a link and the way back find them. */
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
