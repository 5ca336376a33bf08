import {
  useImageViewerStore,
  type ImageViewerMetadata,
  type ImageViewerOptions,
} from '@/core/navigation/imageViewerStore'

export interface OpenImageOptions extends ImageViewerOptions {
  /** The index in `urls` of the picture to open. Needed if `urls` contains `url` more than once. */
  explicitIndex?: number
  /** The metadata, if only one picture is opened. */
  metadata?: ImageViewerMetadata
  /** The metadata of each picture, if several are opened. */
  metadataList?: ImageViewerMetadata[]
  aiDescriptions?: string[]
}

/** Opens a picture in the full-screen viewer, with the set of pictures to swipe through. */
export function openImageViewer(url: string, urls?: readonly string[], options: OpenImageOptions = {}): void {
  const { explicitIndex, metadata, metadataList, aiDescriptions, ...open } = options
  const index = Math.max(0, explicitIndex ?? urls?.indexOf(url) ?? 0)
  const state = { ...factsOf(metadata), url, urls: urls && [...urls], index, metadataList, aiDescriptions }
  useImageViewerStore.getState().open(state, open)
}

/** Copies only these fields. Callers have to pass others, such as coordinates and thumbnails, in `metadataList`. */
function factsOf(metadata: ImageViewerMetadata = {}): ImageViewerMetadata {
  const { fileId, shotAt, locationName, aiDescription, filename, mimeType, size, createdAt, width, height } = metadata
  const { cameraMake, cameraModel, storagePath, sourcePath } = metadata
  const file = { fileId, filename, mimeType, size, createdAt, width, height, storagePath, sourcePath }
  return { ...file, shotAt, locationName, aiDescription, cameraMake, cameraModel }
}
