import { detailPaneEntryKey, paneRecordId, type DetailPaneEntry } from './paneEntry'

/** The shown entry is also saved in the browser's history, so that back, forward and a reload restore it. */

function replacePane(entry: DetailPaneEntry | null): void {
  try {
    const url = new URL(window.location.href)
    if (entry) url.searchParams.set('pane', detailPaneEntryKey(entry))
    else if (url.searchParams.has('pane')) url.searchParams.delete('pane')
    else if (!readPaneFromHistory()) return
    const state = { ...(window.history.state as object | null), detailPane: entry }
    window.history.replaceState(state, '', url.pathname + url.search + url.hash)
  } catch {
    // The pane also works without the history.
  }
}

/** Names and URLs of private files must not appear in the address bar or the history. */
const isPrivate = (entry: DetailPaneEntry): boolean => 'vaultMode' in entry && Boolean(entry.vaultMode)

/** Records and files that were deleted or made private. Earlier pages in the history may still have them. */
const forgotten = new Set<string>()

export const forgetInHistory = (ids: readonly string[]): void => ids.forEach((id) => forgotten.add(id))

export function writePaneToHistory(entry: DetailPaneEntry): void {
  // The record may have been restored from the trash.
  forgotten.delete(paneRecordId(entry))
  replacePane(isPrivate(entry) ? null : entry)
}

export const clearPaneFromHistory = (): void => replacePane(null)

export function readPaneFromHistory(): DetailPaneEntry | undefined {
  const state = window.history.state as { detailPane?: DetailPaneEntry | null } | null
  const entry = state?.detailPane
  return entry?.kind && !forgotten.has(paneRecordId(entry)) ? entry : undefined
}
