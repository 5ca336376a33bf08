import {
  useImageViewerStore,
  type ImageViewerMetadata,
  type ImageViewerState,
} from '@/core/navigation/imageViewerStore'
import { withCorrection } from './photoCorrections'

/** One for each slide. */
export const addresses = ({ url, urls }: ImageViewerState): string[] => (urls?.length ? urls : url ? [url] : [])

export const addressAt = (state: ImageViewerState, index: number): string | undefined => addresses(state)[index]

export const metadataAt = (state: ImageViewerState, index: number): ImageViewerMetadata =>
  withCorrection(state.metadataList?.length ? (state.metadataList[index] ?? {}) : state)

/** A small decrypted picture that stands in until the whole one is there. */
export const isPlaceholder = (state: ImageViewerState, index: number): boolean => {
  const url = state.vaultMode && state.urls?.[index]
  return Boolean(url) && url === metadataAt(state, index).thumbnailSrc
}

/** Writes into what is known now, by the file: late answers and corrections undo neither each other nor another picture. */
export function describePicture(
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
