import { create } from 'zustand'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'

/** A plug-in's entry in the sidebar. */
export interface SidebarPluginEntry {
  path: string
  label: string
  icon: BrandIcon
  skillId?: string
  sidebarGroup?: string
}

export interface WorkspacePage {
  id: string
  label: string
}

interface SidebarSources {
  pluginEntries: readonly SidebarPluginEntry[]
  /** The pages of the user's workspace. Null if there are none or they aren't loaded yet. */
  workspace: { userId: string; pages: readonly WorkspacePage[]; temporary: boolean } | null
  lockedSkills: readonly string[]
}

/**
 * Entries that features add to the sidebar. The features write them into this store, so that the sidebar doesn't depend
 * on the features.
 */
export const useSidebarSources = create<SidebarSources>()(() => ({
  pluginEntries: [],
  workspace: null,
  lockedSkills: [],
}))
