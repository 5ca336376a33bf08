import type { SlideImage } from 'yet-another-react-lightbox'
import { withCorsParam } from '@/core/base/corsMedia'
import type { ImageViewerMetadata, ImageViewerState } from '@/core/navigation/imageViewerStore'

export interface ViewerSlide extends SlideImage {
  /** A small decrypted picture that stands in until the whole one is there. */
  isPlaceholder: boolean
  /** Degrees. */
  turn: number
}

const addresses = ({ url, urls }: ImageViewerState): string[] => (urls?.length ? urls : url ? [url] : [])

export const addressAt = (state: ImageViewerState, index: number): string | undefined => addresses(state)[index]

export const metadataAt = (state: ImageViewerState, index: number): ImageViewerMetadata =>
  state.metadataList?.length ? (state.metadataList[index] ?? {}) : state

/** Only the present slide is turned. */
export const viewerSlides = (state: ImageViewerState, current: number, turn: number): ViewerSlide[] =>
  addresses(state).map((url, index) => ({
    src: withCorsParam(url) ?? url,
    isPlaceholder: Boolean(
      state.vaultMode && state.urls?.length && url && url === metadataAt(state, index).thumbnailSrc,
    ),
    turn: index === current ? turn : 0,
  }))
