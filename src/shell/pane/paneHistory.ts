import { detailPaneEntryKey, type DetailPaneEntry } from './paneEntry'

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

export const writePaneToHistory = (entry: DetailPaneEntry): void => replacePane(isPrivate(entry) ? null : entry)

export const clearPaneFromHistory = (): void => replacePane(null)

export function readPaneFromHistory(): DetailPaneEntry | undefined {
  const state = window.history.state as { detailPane?: DetailPaneEntry | null } | null
  return state?.detailPane?.kind ? state.detailPane : undefined
}
