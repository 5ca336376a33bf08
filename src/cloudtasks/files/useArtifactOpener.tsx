import type { ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { useFileOpener } from '@/drive/open/useFileOpener'
import { useVideoOpener } from '@/drive/open/useVideoOpener'
import { driveSpace } from '@/drive/tabs/driveSpace'
import { filePlayerAddress } from '@/media/audio/playerAddress'
import type { DriveItem } from '@/services/driveApi'

/** Opens a file in the viewer for its kind. A picture opens in a gallery with all other pictures of the list. */
export function useArtifactOpener(items: readonly DriveItem[]): {
  open: (item: DriveItem) => void
  viewers: ReactNode
} {
  const { openFile, fileSheets } = useFileOpener(driveSpace)
  const { play, player } = useVideoOpener(driveSpace)
  const openImage = (item: DriveItem) => {
    const images = items.filter(({ category }) => category === 'image')
    const describe = ({ id: fileId, filename, mimeType, size, url: sourceUrl, createdAt }: DriveItem) => ({
      fileId,
      filename,
      mimeType,
      size,
      sourceUrl,
      createdAt,
    })
    useImageViewerStore.getState().open({
      ...describe(item),
      url: item.url,
      urls: images.map(({ url }) => url),
      index: Math.max(images.indexOf(item), 0),
      metadataList: images.map(describe),
    })
  }
  const open = (item: DriveItem) => {
    if (item.category === 'image') openImage(item)
    else if (item.category === 'video') void play(item)
    else if (item.category === 'audio') appRouter.push(filePlayerAddress(item.id))
    else void openFile(item)
  }
  return {
    open,
    viewers: (
      <>
        {player}
        {fileSheets}
      </>
    ),
  }
}
