import type { ChatMessage } from '@/chat/engine/types'
import { useMessagePictures } from '@/chat/screen/messages/messagePictures'
import { openImageViewer } from '@/media/viewer/openImageViewer'

/**
 * Opens a picture in the image viewer, which then goes through the pictures of all `rows`, not only of the rendered
 * ones.
 */
export function useAllPictures(rows: readonly ChatMessage[], drawn: readonly ChatMessage[]) {
  const { urls, descriptions, metadata, starts } = useMessagePictures(rows)
  return (url: string, _drawnUrls: readonly string[], { explicitIndex }: { explicitIndex: number }) => {
    const first = drawn.find(({ id }) => starts.has(id))
    const index = (first ? starts.get(first.id)! : 0) + explicitIndex
    const aiDescriptions = descriptions.map((text) => text ?? '')
    openImageViewer(url, urls, {
      explicitIndex: index,
      metadata: metadata[index],
      metadataList: metadata,
      aiDescriptions,
    })
  }
}
