import { useSyncExternalStore } from 'react'
import { networkStatusMonitor } from './networkStatusMonitor'

/** Whether the server can be asked at all; the component is drawn again when that changes. */
export const useOnlineStatus = (): boolean =>
  useSyncExternalStore((listener) => networkStatusMonitor.subscribe(listener), networkStatusMonitor.canRequest)
