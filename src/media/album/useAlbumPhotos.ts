import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { refreshCachedFirstPage, type PagedListConfig } from '@/localdata/queryCache/PagedList'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { usePicturePrewarm } from '@/media/images/usePicturePrewarm'
import { isSignedUrlExpired } from '@/media/isSignedUrlExpired'
import { albumImagesApi, type AlbumImage } from './albumImagesApi'

/** A picture as the album shows it. `width` and `height` are estimates if the server doesn't know them. */
export interface AlbumPhoto extends Pick<
  ImageViewerMetadata,
  | 'filename'
  | 'mimeType'
  | 'size'
  | 'cameraMake'
  | 'cameraModel'
  | 'shotAt'
  | 'createdAt'
  | 'locationName'
  | 'aiDescription'
  | 'latitude'
  | 'longitude'
> {
  key: string
  id: string
  src: string
  width: number
  height: number
  originalUrl: string
  imageWidth?: number
  imageHeight?: number
  storageKey?: string
  livePhotoVideo?: { url?: string | null }
}

type Given<T> = { [Field in keyof T]: Exclude<T[Field], null> }

/** Removes the fields whose value is unknown: the server sends null for them. */
const withoutNulls = <T extends object>(record: T): Given<T> =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== null)) as Given<T>

export function toAlbumPhoto(image: AlbumImage): AlbumPhoto {
  const { id, url, thumbnailUrl, width, height, key, ...known } = withoutNulls(image)
  return {
    ...known,
    key: id,
    id,
    src: thumbnailUrl || url || '',
    width: width || 400,
    height: height || 300,
    originalUrl: url,
    imageWidth: width,
    imageHeight: height,
    storageKey: key,
  }
}

/**
 * Keeps the URLs of a picture that is already shown, unless they have expired. The response may contain newly signed
 * URLs, and a new URL would load the picture again.
 */
const renew = (shown: AlbumPhoto, fresh: AlbumPhoto): AlbumPhoto =>
  isSignedUrlExpired(shown.originalUrl) ? fresh : { ...fresh, src: shown.src, originalUrl: shown.originalUrl }

/** All pictures in the album, newest upload first. */
const ALBUM: PagedListConfig<AlbumPhoto> = {
  domain: 'album',
  op: 'list',
  pageSize: 20,
  getId: ({ id }) => id,
  renew,
  fetchPage: async (page, pageSize) => {
    const { images, total, totalPages } = await albumImagesApi.listImages(page, pageSize)
    return { items: images.map(toAlbumPhoto), total, totalPages }
  },
}

export const refreshAlbumCache = (): Promise<void> => refreshCachedFirstPage(ALBUM)

export function useAlbumPhotos() {
  const list = useLocalFirstPagedList(ALBUM)
  usePicturePrewarm(list.items, ({ src }) => src)
  return list
}
