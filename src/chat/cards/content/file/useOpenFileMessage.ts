import { useState } from 'react'
import type { ChatMessage } from '@/chat/engine/types'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { downloadFileMessage } from '@/media/files/fileActions'
import { fileKindFromName, mediaKindOf } from '@/media/files/fileKinds'

type Shown = 'preview' | 'player' | 'downloading'

/**
 * Opens the file of a message: pictures and videos in full size, app packages as a download, everything else in the
 * preview.
 */
export function useOpenFileMessage({ fileFile, fileFileId, fileUrl }: ChatMessage, name: string) {
  const [shown, setShown] = useState<Shown>()
  const open = async () => {
    if (!fileFile) return
    const { id, filename = name, mimeType, size } = fileFile
    const media = mediaKindOf(name, mimeType)
    if (media === 'image' && fileUrl) {
      const metadata = { fileId: fileFileId ?? id, filename, mimeType, size }
      useImageViewerStore.getState().open({ url: fileUrl, urls: [fileUrl], index: 0, metadataList: [metadata] })
    } else if (media === 'video' && fileUrl) setShown('player')
    else if (fileKindFromName(name) === 'apk') {
      if (shown === 'downloading') return
      setShown('downloading')
      await downloadFileMessage(id, filename)
      setShown(undefined)
    } else setShown('preview')
  }
  return { shown, open, close: () => setShown(undefined) }
}
