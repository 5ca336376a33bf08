import type { ReactNode } from 'react'
import { RowsPhotoAlbum } from 'react-photo-album'
import 'react-photo-album/rows.css'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { cn } from '@/ui/cn'
import { tileShape } from './tileShape'

interface PhotoRowsProps<Photo> {
  photos: readonly Photo[]
  sizeOf: (photo: Photo) => { width: number; height: number }
  rowHeight: number
  perRow: number
  /** Of a row that has only one. */
  singleHeight: number
  children: (photo: Photo, index: number) => ReactNode
}

/** Pictures in rows, each as near to its own proportions as a finger allows. */
export function PhotoRows<Photo extends { id: string }>(props: PhotoRowsProps<Photo>) {
  const { photos, sizeOf, rowHeight, perRow, singleHeight, children } = props
  return (
    <RowsPhotoAlbum
      photos={photos.map((photo) => ({ ...tileShape(sizeOf(photo)), key: photo.id, src: '' }))}
      targetRowHeight={rowHeight}
      rowConstraints={{ maxPhotos: perRow, singleRowMaxHeight: singleHeight }}
      spacing={4}
      padding={0}
      defaultContainerWidth={360}
      componentsProps={{ container: { 'aria-label': undefined, role: undefined } }}
      render={{ image: (_, { index }) => children(photos[index]!, index) }}
    />
  )
}

interface TilePictureProps {
  src: string
  /** The device keeps no copy. */
  isPrivate?: boolean
  /** It is drawn only when it comes near the view. */
  isNear?: boolean
  /** A page is known by its head. */
  isPage?: boolean
  onSize?: (width: number, height: number) => void
}

/** Fills its tile, whose place is there before the picture. */
export const TilePicture = ({ src, isPrivate = false, isNear = false, isPage = false, onSize }: TilePictureProps) => (
  <OfflineAwareImage
    src={src}
    alt=""
    loading={isNear ? undefined : 'lazy'}
    placeholderSize="thumb"
    cacheable={!isPrivate}
    draggable={false}
    className={cn(
      'absolute inset-0 size-full object-cover',
      // Where tiles come and go while one scrolls, each fade would be a layer of its own.
      !isNear && 'opacity-0 transition-opacity duration-300 data-loaded:opacity-100',
      isPage && 'object-top',
    )}
    onLoad={({ currentTarget }) => {
      currentTarget.setAttribute('data-loaded', '')
      onSize?.(currentTarget.naturalWidth, currentTarget.naturalHeight)
    }}
  />
)
