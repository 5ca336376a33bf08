import { recordsChanged } from '@/localdata/queryCache/recordsChanged'

/**
 * The parts of the appearance. Only those that the user has changed are saved in the account: the others may just be
 * the defaults of a new device.
 */
export type LookPart = 'palette' | 'custom' | 'glass' | 'markdown'

export type AppearanceChange =
  | { kind: 'theme'; parts: readonly LookPart[] }
  /** `ownerId` is the user to whom the companion belongs. */
  | { kind: 'companion'; ownerId?: string }

type ChangeListener = (change: AppearanceChange) => void
/** If `reread` is true, the applied theme itself may have changed on the server, and has to be loaded again. */
type RefreshListener = (reread: boolean) => void

const changeListeners = new Set<ChangeListener>()
const refreshListeners = new Set<RefreshListener>()

/**
 * Changes for which there was no listener yet. On a slow phone, the listener's code is loaded seconds after the page.
 */
let unheard: AppearanceChange[] = []

/** Called when the user has changed the appearance on this device. The listener then saves it in the account. */
export function emitAppearanceChange(change: AppearanceChange): void {
  if (!changeListeners.size) unheard.push(change)
  changeListeners.forEach((listener) => listener(change))
}

export function onAppearanceChange(listener: ChangeListener): () => void {
  changeListeners.add(listener)
  forgetUnheardChanges().forEach(listener)
  return () => void changeListeners.delete(listener)
}

/**
 * Returns and clears the changes that no listener has received. When the user changes, this discards the previous
 * user's changes.
 */
export function forgetUnheardChanges(): AppearanceChange[] {
  const changes = unheard
  unheard = []
  return changes
}

export const THEME_LIBRARY_EVENT = 'theme-library-change'

/** Called when the user's theme library has changed. The list and the applied theme are then loaded again. */
export function themeLibraryChanged(detail?: { deletedId: string }): void {
  recordsChanged('themes')
  window.dispatchEvent(new CustomEvent(THEME_LIBRARY_EVENT, { detail }))
}

/**
 * The assistant's tools that change the appearance on the server, and whether the theme itself has to be loaded again.
 */
const REREAD_BY_TOOL = new Map([
  ['apply_app_theme', false],
  ['update_app_appearance', false],
  ['delete_app_theme', false],
  ['rename_app_theme', true],
])
const LIBRARY_TOOLS = new Set(['create_app_theme', 'delete_app_theme', 'rename_app_theme'])

/** Called after the assistant has run a tool. Shows on this device what the tool has changed on the server. */
export function handleAppearanceToolResult(toolName: string): void {
  const reread = REREAD_BY_TOOL.get(toolName)
  if (reread !== undefined) refreshListeners.forEach((listener) => listener(reread))
  if (LIBRARY_TOOLS.has(toolName)) themeLibraryChanged()
}

export function onAppearanceRefresh(listener: RefreshListener): () => void {
  refreshListeners.add(listener)
  return () => void refreshListeners.delete(listener)
}
