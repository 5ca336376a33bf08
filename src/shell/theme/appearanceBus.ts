import { recordsChanged } from '@/localdata/queryCache/recordsChanged'

/** What the user can change of the look by one press. Only that is theirs: the rest may be what every new device has. */
export type LookPart = 'palette' | 'custom' | 'glass' | 'markdown'

export type AppearanceChange =
  | { kind: 'theme'; parts: readonly LookPart[] }
  /** With the user whose companion it is. */
  | { kind: 'companion'; ownerId?: string }

type ChangeListener = (change: AppearanceChange) => void
/** With `reread` a custom theme itself may have changed, not only the choice of it. */
type RefreshListener = (reread: boolean) => void

const changeListeners = new Set<ChangeListener>()
const refreshListeners = new Set<RefreshListener>()

/** Changed before the account's sync listened: on a slow phone its code comes seconds after the page. */
let unheard: AppearanceChange[] = []

/** The user changed the look on this device; the account's sync listens. */
export function emitAppearanceChange(change: AppearanceChange): void {
  if (!changeListeners.size) unheard.push(change)
  changeListeners.forEach((listener) => listener(change))
}

export function onAppearanceChange(listener: ChangeListener): () => void {
  changeListeners.add(listener)
  forgetUnheardChanges().forEach(listener)
  return () => void changeListeners.delete(listener)
}

/** Gives back and forgets the changes that no listener has heard. Those of another user are dropped so. */
export function forgetUnheardChanges(): AppearanceChange[] {
  const changes = unheard
  unheard = []
  return changes
}

export const THEME_LIBRARY_EVENT = 'theme-library-change'

/** The user's own themes are others now: the list asks anew, and so does whoever wears one. */
export function themeLibraryChanged(detail?: { deletedId: string }): void {
  recordsChanged('themes')
  window.dispatchEvent(new CustomEvent(THEME_LIBRARY_EVENT, { detail }))
}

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
  if (LIBRARY_TOOLS.has(toolName)) themeLibraryChanged()
}

export function onAppearanceRefresh(listener: RefreshListener): () => void {
  refreshListeners.add(listener)
  return () => void refreshListeners.delete(listener)
}
