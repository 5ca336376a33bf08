import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { toAlbumPhoto } from '@/media/album/useAlbumPhotos'
import type { DriveItem } from '@/services/driveApi'
import { describePhoto, usePhotoListViewer } from '../album/useAlbumPhotoViewer'
import type { DriveSpace } from '../files/DriveSpace'
import { useFileAddress } from './useFileAddress'

export const pictureOf = ({ thumbnailUrl, url }: DriveItem): string => thumbnailUrl || url

/** Opens a photo in the image viewer, together with all photos of its list. */
export function usePhotoOpener(
  space: DriveSpace,
  list: Pick<ReturnType<typeof useLocalFirstPagedList<DriveItem>>, 'read' | 'loadMore' | 'refresh'>,
) {
  const openAt = usePhotoListViewer<DriveItem>({
    read: list.read,
    loadMore: list.loadMore,
    refresh: list.refresh,
    isPrivate: space.isPrivate,
    urlOf: pictureOf,
    describe: (item) => ({
      ...describePhoto(toAlbumPhoto(item)),
      thumbnailSrc: item.thumbnailUrl,
      originalLoader: () => space.addressOf(item),
      livePhotoVideoLoader: item.livePhotoVideo && space.livePhotoOf && (() => space.livePhotoOf!(item)),
    }),
  })
  const addressOf = useFileAddress(space)
  return async (item: DriveItem): Promise<void> => {
    try {
      const url = await addressOf(item)
      if (url === undefined) return
      // The index is searched after the request, because the list may have changed meanwhile.
      const index = list.read().items.findIndex(({ id }) => id === item.id)
      if (index >= 0) openAt(index, url)
    } catch (failure) {
      appLogger.error('[Drive-Image] 解密隐私图片失败', { fileId: item.id, error: failureText(failure) })
    }
  }
}
