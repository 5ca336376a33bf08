import { useEffect, useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { listPluginNav, type PluginNavItem } from './findPlugins'
import type { PluginNavPlace } from './pluginManifests'
import { usePluginStore } from './usePluginStore'

/** The navigation entries for one place, without plug-ins that are switched off. */
export function usePluginNav(place: PluginNavPlace): PluginNavItem[] {
  const items = useMemo(() => listPluginNav(place), [place])
  useEffect(() => void usePluginStore.getState().fetchPlugins(), [])
  return usePluginStore(useShallow(({ isVisible }) => items.filter(({ pluginId }) => isVisible(pluginId))))
}
