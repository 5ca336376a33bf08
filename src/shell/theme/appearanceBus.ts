export type AppearanceKind = 'theme' | 'companion'

type ChangeListener = (kind: AppearanceKind, payload: unknown) => void
/** With `reread` a custom theme itself may have changed, not only the choice of it. */
type RefreshListener = (reread: boolean) => void

const changeListeners = new Set<ChangeListener>()
const refreshListeners = new Set<RefreshListener>()

/** Changed before anybody listened: on a slow phone that code comes seconds after the page. */
const unheard = new Map<AppearanceKind, unknown>()

/** The user changed the look on this device; whoever keeps the server informed listens. */
export function emitAppearanceChange(kind: AppearanceKind, payload?: unknown): void {
  if (!changeListeners.size) unheard.set(kind, payload)
  changeListeners.forEach((listener) => listener(kind, payload))
}

export function onAppearanceChange(listener: ChangeListener): () => void {
  changeListeners.add(listener)
  unheard.forEach((payload, kind) => listener(kind, payload))
  unheard.clear()
  return () => void changeListeners.delete(listener)
}

/** They were another user's. */
export const forgetUnheardChanges = (): void => unheard.clear()

/** Every open view of the user's own themes loads anew. */
export const THEME_LIBRARY_EVENT = 'theme-library-change'

/** What the assistant's tools change on the server, and whether the theme itself must be read again. */
const REREAD_BY_TOOL = new Map([
  ['apply_app_theme', false],
  ['update_app_appearance', false],
  ['delete_app_theme', false],
  ['rename_app_theme', true],
])
const LIBRARY_TOOLS = new Set(['create_app_theme', 'delete_app_theme', 'rename_app_theme'])

/** The assistant ran a tool: shows here what it changed on the server. */
export function handleAppearanceToolResult(toolName: string): void {
  const reread = REREAD_BY_TOOL.get(toolName)
  if (reread !== undefined) refreshListeners.forEach((listener) => listener(reread))
  if (LIBRARY_TOOLS.has(toolName)) window.dispatchEvent(new Event(THEME_LIBRARY_EVENT))
}

export function onAppearanceRefresh(listener: RefreshListener): () => void {
  refreshListeners.add(listener)
  return () => void refreshListeners.delete(listener)
}
