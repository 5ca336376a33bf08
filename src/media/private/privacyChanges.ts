import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { userStore } from '@/core/session/userStore'
import { forgetLastPicture } from '@/shell/launch/lastPicture'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import type { DetailPaneEntry } from '@/shell/pane/paneEntry'

const KEY = 'privacy-changed'

function tellHere(detail: PrivacyChange): void {
  window.dispatchEvent(new CustomEvent('privacy:vault-changed', { detail }))
  if (detail.privacy || detail.isDeleted) closeWhatShows(detail.fileIds)
}

/** Conversations, jottings and lists that are open lose the files, or show them again; those of other tabs too. */
export function tellPrivacyChange(change: PrivacyChange): void {
  tellHere(change)
  // The other tabs hear of the writing; nothing needs to stay.
  userStore.write(KEY, JSON.stringify(change))
  userStore.remove(KEY)
}

export function followPrivacyOfOtherTabs(): void {
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key !== KEY || !newValue) return
    const change = JSON.parse(newValue) as PrivacyChange
    tellHere(change)
    if (change.privacy || change.isDeleted) closeViewerOf(change.fileIds)
  })
}

/** The viewer in which this was done leaves by itself. */
function closeViewerOf(fileIds: readonly string[]): void {
  const { state, close } = useImageViewerStore.getState()
  const shown = state && (state.metadataList?.[state.index]?.fileId ?? state.fileId)
  if (shown && fileIds.includes(shown)) close()
}

/** The pane no longer shows the files, nor does the next start. Web pages count by their token. */
function closeWhatShows(fileIds: readonly string[]): void {
  const isGone = (entry: DetailPaneEntry) =>
    (entry.kind === 'file' && fileIds.includes(entry.fileId)) ||
    (entry.kind === 'webpage' && fileIds.includes(entry.pageId))
  const { stack, restoreStack, close } = useDetailPaneStore.getState()
  const left = stack.filter((entry) => !isGone(entry))
  if (!left.length && stack.length) close()
  else if (left.length < stack.length) restoreStack(left)
  forgetLastPicture()
}
