import { useSyncExternalStore } from 'react'
import { PHONE_MAX_WIDTH, PHONE_MEDIA_QUERY } from '@/core/platform/layoutMode'
import { watchMediaQuery } from './watchMediaQuery'

const watch = (onChange: () => void) => watchMediaQuery(PHONE_MEDIA_QUERY, onChange)

/** Whether the window is as narrow as a phone. */
export const useIsMobile = (): boolean =>
  useSyncExternalStore(
    watch,
    () => window.innerWidth <= PHONE_MAX_WIDTH,
    () => false,
  )
