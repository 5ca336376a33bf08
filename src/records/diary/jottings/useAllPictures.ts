import type { ChatMessage } from '@/chat/engine/types'
import { useMessagePictures } from '@/chat/screen/messages/messagePictures'
import { openImageViewer } from '@/media/viewer/openImageViewer'

/** Opens a picture of the rows that are drawn, and leads from there through those of the whole list. */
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
