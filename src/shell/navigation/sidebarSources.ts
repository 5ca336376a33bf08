import { create } from 'zustand'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'

/** A plug-in's own place in the sidebar. */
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
  /** The user's own workspace pages; null until the workspace has published them. */
  workspace: { userId: string; pages: readonly WorkspacePage[]; temporary: boolean } | null
  lockedSkills: readonly string[]
}

/** What features add to the sidebar. They publish it here, so that the frame need not know them. */
export const useSidebarSources = create<SidebarSources>()(() => ({
  pluginEntries: [],
  workspace: null,
  lockedSkills: [],
}))
