import {
  useImageViewerStore,
  type ImageViewerMetadata,
  type ImageViewerState,
} from '@/core/navigation/imageViewerStore'
import { withCorrection } from './photoCorrections'

/** The URLs of all slides. */
export const addresses = ({ url, urls }: ImageViewerState): string[] => (urls?.length ? urls : url ? [url] : [])

export const addressAt = (state: ImageViewerState, index: number): string | undefined => addresses(state)[index]

export const metadataAt = (state: ImageViewerState, index: number): ImageViewerMetadata =>
  withCorrection(state.metadataList?.length ? (state.metadataList[index] ?? {}) : state)

/** Whether the slide shows a decrypted thumbnail, because the full picture isn't loaded yet. */
export const isPlaceholder = (state: ImageViewerState, index: number): boolean => {
  const url = state.vaultMode && state.urls?.[index]
  return Boolean(url) && url === metadataAt(state, index).thumbnailSrc
}

/**
 * Changes the metadata of one file in the viewer. `change` gets the current values, so that late answers and
 * corrections don't overwrite each other.
 */
export function updatePictureMetadata(
  fileId: string,
  change: (known: ImageViewerMetadata) => Partial<ImageViewerMetadata>,
): void {
  const { state, setState } = useImageViewerStore.getState()
  if (!state) return
  if (state.metadataList?.length) {
    const describe = (known: ImageViewerMetadata) => (known.fileId === fileId ? { ...known, ...change(known) } : known)
    setState({ metadataList: state.metadataList.map(describe) })
  } else if (state.fileId === fileId) setState(change(state))
}
