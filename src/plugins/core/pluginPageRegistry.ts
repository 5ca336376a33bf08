import type { ComponentType } from 'react'

export interface PluginPageProps {
  /** The path segments after the plug-in's id. */
  slug: readonly string[]
}

type PluginPages = Readonly<Record<string, ComponentType | ComponentType<PluginPageProps>>>

export const pluginSlugKey = (slug: readonly string[]): string => slug.filter(Boolean).join('/')

const pluginPageRegistry = new Map<string, Map<string, ComponentType<PluginPageProps>>>()

/** The keys of `pages` are slugs: "" is the plug-in's start page, "create" a page below it. */
export function registerPluginPages(pluginId: string, pages: PluginPages): void {
  const known = pluginPageRegistry.get(pluginId) ?? new Map<string, ComponentType<PluginPageProps>>()
  pluginPageRegistry.set(pluginId, known)
  for (const [key, Page] of Object.entries(pages)) {
    if (known.has(key)) throw new Error(`[Plugin] 插件 ${pluginId} 页面 /${key} 重复注册`)
    known.set(key, Page as ComponentType<PluginPageProps>)
  }
}

export const lookupPluginPage = (pluginId: string, slug: readonly string[]) =>
  pluginPageRegistry.get(pluginId)?.get(pluginSlugKey(slug)) ?? null
