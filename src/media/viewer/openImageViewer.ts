import {
  useImageViewerStore,
  type ImageViewerMetadata,
  type ImageViewerOptions,
} from '@/core/navigation/imageViewerStore'

export interface OpenImageOptions extends ImageViewerOptions {
  /** The picture to begin with, also when its address stands in the set twice. */
  explicitIndex?: number
  /** Of a single picture. */
  metadata?: ImageViewerMetadata
  /** One for each picture of the set. */
  metadataList?: ImageViewerMetadata[]
  aiDescriptions?: string[]
}

/** Shows a picture over everything, and leads through the set it belongs to. */
export function openImageViewer(url: string, urls?: readonly string[], options: OpenImageOptions = {}): void {
  const { explicitIndex, metadata, metadataList, aiDescriptions, ...open } = options
  const index = Math.max(0, explicitIndex ?? urls?.indexOf(url) ?? 0)
  const state = { ...factsOf(metadata), url, urls: urls && [...urls], index, metadataList, aiDescriptions }
  useImageViewerStore.getState().open(state, open)
}

/** What describes a picture by itself; addresses and loaders come with a set only. */
function factsOf(metadata: ImageViewerMetadata = {}): ImageViewerMetadata {
  const { fileId, shotAt, locationName, aiDescription, filename, mimeType, size, createdAt, width, height } = metadata
  const { cameraMake, cameraModel, storagePath, sourcePath } = metadata
  const file = { fileId, filename, mimeType, size, createdAt, width, height, storagePath, sourcePath }
  return { ...file, shotAt, locationName, aiDescription, cameraMake, cameraModel }
}
