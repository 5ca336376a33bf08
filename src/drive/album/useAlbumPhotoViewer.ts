import { useImageViewerStore, type ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { hasMorePages } from '@/localdata/queryCache/PagedList'
import type { AlbumPhoto, useAlbumPhotos } from '@/media/album/useAlbumPhotos'
import { openImageViewer } from '@/media/viewer/openImageViewer'

function describe(photo: AlbumPhoto): ImageViewerMetadata {
  const { id, originalUrl, imageWidth, imageHeight, storageKey, livePhotoVideo, ...known } = photo
  return {
    ...known,
    fileId: id,
    width: imageWidth,
    height: imageHeight,
    storagePath: storageKey,
    sourceUrl: originalUrl,
    livePhotoVideoUrl: livePhotoVideo?.url ?? undefined,
  }
}

/** Opens the album's photos in the viewer, which goes on into pages that were not loaded yet. */
export function useAlbumPhotoViewer(album: ReturnType<typeof useAlbumPhotos>): (index: number) => void {
  const { read, loadMore } = album

  const onLoadMore = async () => {
    await loadMore()
    const { state, onLoadMore: asked, setState } = useImageViewerStore.getState()
    // Another set may have been opened while the page was on its way.
    if (asked !== onLoadMore || !state?.urls) return
    const { items } = read()
    const known = new Set(state.metadataList?.map(({ fileId }) => fileId))
    const added = items.filter(({ id }) => !known.has(id))
    setState({
      urls: [...state.urls, ...added.map(({ originalUrl }) => originalUrl)],
      metadataList: [...(state.metadataList ?? []), ...added.map(describe)],
    })
    useImageViewerStore.setState({ hasMore: hasMorePages(read()) })
  }

  return (index) => {
    const list = read()
    const metadataList = list.items.map(describe)
    openImageViewer(
      list.items[index]!.originalUrl,
      list.items.map(({ originalUrl }) => originalUrl),
      {
        explicitIndex: index,
        metadata: metadataList[index],
        metadataList,
        hasMore: hasMorePages(list),
        onLoadMore,
        onDeleted: () => void album.refresh(),
      },
    )
  }
}
