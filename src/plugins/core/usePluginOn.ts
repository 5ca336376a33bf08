import { useEffect } from 'react'
import { usePluginStore } from './usePluginStore'

/** Whether the user has a plug-in switched on. Until the server has spoken, it is. */
export function usePluginOn(id: string): boolean {
  useEffect(() => void usePluginStore.getState().fetchPlugins(), [])
  return usePluginStore(({ isVisible }) => isVisible(id))
}
