import { useState } from 'react'
import type { ChatFile, ChatMessage } from '@/chat/engine/types'
import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'

/** All pictures of a conversation in one list, so that the image viewer can go through them. */
export interface MessagePictures {
  urls: string[]
  descriptions: (string | undefined)[]
  metadata: ImageViewerMetadata[]
  /** The index of each message's first picture, by message id. */
  starts: ReadonlyMap<string, number>
}

type PictureFile = Partial<ChatFile> & ImageViewerMetadata

const describeFile = (file: PictureFile | undefined, createdAt?: string): ImageViewerMetadata => ({
  fileId: file?.id,
  shotAt: file?.shotAt,
  locationName: file?.locationName,
  aiDescription: file?.aiDescription,
  latitude: file?.latitude,
  longitude: file?.longitude,
  livePhotoVideoUrl: file?.livePhotoVideo?.url,
  filename: file?.filename,
  mimeType: file?.mimeType,
  size: file?.size,
  createdAt,
  width: file?.width,
  height: file?.height,
  storagePath: file?.storagePath,
  thumbnailSrc: file?.thumbUrl ?? file?.thumbnailUrl,
})

function collectPictures(messages: readonly ChatMessage[]): MessagePictures {
  const urls: string[] = []
  const descriptions: (string | undefined)[] = []
  const metadata: ImageViewerMetadata[] = []
  const starts = new Map<string, number>()
  for (const message of messages) {
    if (message.type !== 'image') continue
    const { id, imageUrl, imageFile, imageFiles, imageDescription, timestamp } = message
    const own = message.imageUrls?.length ? message.imageUrls : imageUrl ? [imageUrl] : []
    starts.set(id, urls.length)
    own.forEach((url, place) => {
      const file = (imageFiles?.length && own.length > 1 ? imageFiles[place] : imageFile) as PictureFile | undefined
      urls.push(url)
      descriptions.push((own.length > 1 ? file?.aiDescription : undefined) ?? imageDescription)
      metadata.push({ ...describeFile(file, timestamp), sourceUrl: url })
    })
  }
  return { urls, descriptions, metadata, starts }
}

/**
 * Collects the pictures again only when a message with pictures has changed, not with every step of a streaming reply.
 */
export function useMessagePictures(messages: readonly ChatMessage[]): MessagePictures {
  const sources = messages.filter(({ type }) => type === 'image')
  const [kept, setKept] = useState(() => ({ sources, pictures: collectPictures(sources) }))
  const isSame = kept.sources.length === sources.length && sources.every((source, at) => source === kept.sources[at])
  if (isSame) return kept.pictures
  const pictures = collectPictures(sources)
  setKept({ sources, pictures })
  return pictures
}
