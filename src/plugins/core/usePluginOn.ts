import { useEffect } from 'react'
import { usePluginStore } from './usePluginStore'

/** Whether the user has switched a plug-in on. True until the server's list is loaded. */
export function usePluginOn(id: string): boolean {
  useEffect(() => void usePluginStore.getState().fetchPlugins(), [])
  return usePluginStore(({ isVisible }) => isVisible(id))
}
