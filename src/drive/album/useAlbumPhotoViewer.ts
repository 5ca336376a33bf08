import { useImageViewerStore, type ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import type { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import type { AlbumPhoto, useAlbumPhotos } from '@/media/album/useAlbumPhotos'
import { openImageViewer } from '@/media/viewer/openImageViewer'

export function describePhoto(photo: AlbumPhoto): ImageViewerMetadata {
  const { id, originalUrl, imageWidth, imageHeight, storageKey, livePhotoVideo, ...known } = photo
  return {
    ...known,
    thumbnailSrc: photo.src,
    fileId: id,
    width: imageWidth,
    height: imageHeight,
    storagePath: storageKey,
    sourceUrl: originalUrl,
    livePhotoVideoUrl: livePhotoVideo?.url ?? undefined,
  }
}

/** A paged list of pictures, and how the image viewer shows each of them. */
interface PhotoList<T> extends Pick<ReturnType<typeof useLocalFirstPagedList<T>>, 'read' | 'loadMore' | 'refresh'> {
  urlOf: (item: T) => string
  describe: (item: T) => ImageViewerMetadata
  isPrivate?: boolean
}

export const useAlbumPhotoViewer = (album: ReturnType<typeof useAlbumPhotos>) =>
  usePhotoListViewer({ ...album, urlOf: ({ originalUrl }) => originalUrl, describe: describePhoto })

/** Opens a list in the image viewer, which loads further pages of the list when the user swipes on. */
export function usePhotoListViewer<T>(photos: PhotoList<T>): (index: number, url?: string) => void {
  const { read, loadMore, refresh, urlOf, describe, isPrivate } = photos

  const onLoadMore = async () => {
    await loadMore()
    const { state, onLoadMore: asked, setState } = useImageViewerStore.getState()
    // If the viewer now shows other pictures, the photos of this list must not be added to them.
    if (asked !== onLoadMore || !state?.urls) return
    const { items } = read()
    const known = new Set(state.metadataList?.map(({ fileId }) => fileId))
    const added = items
      .map((item) => [urlOf(item), describe(item)] as const)
      .filter(([, { fileId }]) => !known.has(fileId))
    setState({
      urls: [...state.urls, ...added.map(([url]) => url)],
      metadataList: [...(state.metadataList ?? []), ...added.map(([, metadata]) => metadata)],
    })
    useImageViewerStore.setState({ hasMore: read().hasMore })
  }

  /** `url` replaces the picture's URL from the list, for example with that of the decrypted file. */
  return (index, url) => {
    const list = read()
    const metadataList = list.items.map(describe)
    const urls = list.items.map(urlOf)
    if (url) urls[index] = url
    openImageViewer(urls[index]!, urls, {
      explicitIndex: index,
      metadata: metadataList[index],
      metadataList,
      vaultMode: isPrivate,
      hasMore: list.hasMore,
      onLoadMore,
      onDeleted: () => void refresh(),
    })
  }
}
