import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import type { DetailPaneEntry } from '@/shell/pane/paneEntry'
import { useAudioPlayerStore } from '../audio/useAudioPlayerStore'

/** Shows the new name of a file or web page in the detail pane and the audio player. A page's id is its token. */
export function renameInOpenViews(id: string, name: string): void {
  useAudioPlayerStore.getState().rename(id, name)
  const { stack, restoreStack } = useDetailPaneStore.getState()
  const renamed = (entry: DetailPaneEntry): DetailPaneEntry => {
    if (entry.kind === 'file' && entry.fileId === id) return { ...entry, filename: name }
    return entry.kind === 'webpage' && entry.pageId === id ? { ...entry, title: name } : entry
  }
  if (stack.some((entry) => renamed(entry) !== entry)) restoreStack(stack.map(renamed))
}
