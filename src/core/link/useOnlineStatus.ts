import { useSyncExternalStore } from 'react'
import { networkStatusMonitor } from './networkStatusMonitor'

/** Whether requests can be sent. The component renders again when this changes. */
export const useOnlineStatus = (): boolean =>
  useSyncExternalStore((listener) => networkStatusMonitor.subscribe(listener), networkStatusMonitor.canRequest)
