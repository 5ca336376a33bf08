import { useRef } from 'react'
import { useIsOnView } from '@/core/activity/useIsOnView'
import type { DriveItem } from '@/services/driveApi'
import type { DriveSpace } from '../files/DriveSpace'

/**
 * Returns a function that loads the URL of a file to open. A private file has to be decrypted first, which may take
 * seconds. If the user leaves the tab or opens another file meanwhile, the result is undefined, and the file must not
 * be opened any more.
 */
export function useFileAddress({ addressOf }: DriveSpace): (item: DriveItem) => Promise<string | undefined> {
  const isOnView = useIsOnView()
  const latest = useRef<DriveItem>(undefined)
  return async (item) => {
    latest.current = item
    const url = await addressOf(item)
    return isOnView.current && latest.current === item ? url : undefined
  }
}
