import { useEffect } from 'react'
import { useAuth } from '@/auth/useAuth'
import { useSidebarSources } from '@/shell/navigation/sidebarSources'
import { getPluginIcon } from './getPluginIcon'
import { usePluginNav } from './usePluginNav'
import { usePluginStore } from './usePluginStore'

/** Loads after each sign-in which plug-ins are switched on, and adds their entries to the sidebar. */
export function PluginSwitchesHost() {
  const { sessionStatus } = useAuth()
  useEffect(() => void usePluginStore.getState().fetchPlugins(true), [sessionStatus])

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
