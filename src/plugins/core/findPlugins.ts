/** Look-ups in the plug-ins' manifests. */
import {
  pluginManifests,
  type PluginManifest,
  type PluginNavEntry,
  type PluginNavPlace,
  type PluginPageDecl,
} from './pluginManifests'
import { pluginSlugKey } from './pluginPageRegistry'

export interface PluginNavItem extends PluginNavEntry {
  pluginId: string
  path: string
}

export interface PluginSkillRoute {
  prefix: string
  skillId: string
}

/**
 * `indexPlugins` is a hoisted function declaration, so it can be called above its definition. A
 * duplicate id therefore throws as soon as this module is loaded.
 */
const byId = indexPlugins(pluginManifests)

export function indexPlugins(manifests: readonly PluginManifest[]): ReadonlyMap<string, PluginManifest> {
  const found = new Map<string, PluginManifest>()
  for (const manifest of manifests) {
    if (found.has(manifest.id)) throw new Error(`[Plugin] 插件 id 重复：${manifest.id}`)
    found.set(manifest.id, manifest)
  }
  return found
}

export function resolvePluginPage(
  pluginId: string,
  slug: readonly string[],
): { manifest: PluginManifest; decl: PluginPageDecl } | null {
  const manifest = byId.get(pluginId)
  const key = pluginSlugKey(slug)
  // Both slugs are compared as joined keys, so ['', 'create'] finds the page ['create']. The whole
  // key must match: ['create', 'x'] finds nothing.
  const decl = manifest?.pages.find((page) => pluginSlugKey(page.slug) === key)
  return manifest && decl ? { manifest, decl } : null
}

export function listPluginNav(place: PluginNavPlace): PluginNavItem[] {
  // `flatMap` and the spread build new objects, so the sort below leaves the manifests unchanged.
  const items = pluginManifests.flatMap(({ id, nav = [] }) =>
    nav
      .filter(({ places }) => places.includes(place))
      .map((entry) => ({ ...entry, pluginId: id, path: entry.path ?? `/p/${id}` })),
  )
  // Entries with the same order are sorted by label. For 'connections' the orders 49, 50 and 51
  // give mcp-server, connectors, mcp.
  return items.sort((a, b) => (a.order ?? 100) - (b.order ?? 100) || a.label.localeCompare(b.label, 'zh-CN'))
}

/** Address prefixes that stay locked until the user has a skill. Plug-ins that are switched off are included. */
export const pluginSkillRoutes = (): PluginSkillRoute[] =>
  pluginManifests.flatMap(({ id, pages, nav = [], legacyRoutePrefixes = [] }) => {
    // The first skill found, with entries before pages, locks all old addresses of the plug-in.
    // Finance has no entries, so its skill comes from its start page.
    const skillId = [...nav, ...pages].find((each) => each.skillId)?.skillId
    const startPages = pages.filter(({ slug }) => !pluginSlugKey(slug))
    return [
      ...legacyRoutePrefixes.flatMap((prefix) => (skillId ? { prefix, skillId } : [])),
      ...startPages.flatMap((page) => (page.skillId ? { prefix: `/p/${id}`, skillId: page.skillId } : [])),
    ]
  })
