import { useEffect } from 'react'
import { useAuth } from '@/auth/useAuth'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useSidebarSources } from '@/shell/navigation/sidebarSources'
import { getPluginIcon } from './getPluginIcon'
import { usePluginNav } from './usePluginNav'
import { usePluginStore } from './usePluginStore'

/**
 * Loads which plug-ins are switched on, and adds their entries to the sidebar. Loads them again when the user returns
 * to the app, because another device may have changed them.
 */
export function PluginSwitchesHost() {
  const { sessionStatus } = useAuth()
  const load = () => void usePluginStore.getState().fetchPlugins(true)
  useEffect(load, [sessionStatus])
  useRefreshOnFocus({ active: true, onRefresh: load })

  const entries = usePluginNav('sidebar')
  useEffect(() => {
    const pluginEntries = entries.flatMap((entry) => {
      const icon = getPluginIcon(entry.icon)
      return icon ? { ...entry, icon } : []
    })
    useSidebarSources.setState({ pluginEntries })
    return () => useSidebarSources.setState({ pluginEntries: [] })
  }, [entries])
  return null
}
