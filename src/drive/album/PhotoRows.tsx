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
  /** Maximum height of a row that has only one photo. */
  singleHeight: number
  children: (photo: Photo, index: number) => ReactNode
}

/** Lays out pictures in rows. Each keeps its aspect ratio, unless the tile would become too thin to tap. */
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
  /** The picture must not be cached on the device. */
  isPrivate?: boolean
  /** The tile is only mounted near the viewport, so the picture needs neither lazy loading nor a fade-in. */
  isNear?: boolean
  /** The picture is a screenshot of a web page: its top must be visible. */
  isPage?: boolean
  onSize?: (width: number, height: number) => void
}

/** A picture that fills its tile. The tile has its size before the picture has loaded. */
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
      // Tiles that are mounted while the user scrolls don't fade in: so many animations would make the scrolling stutter.
      !isNear && 'opacity-0 transition-opacity duration-300 data-loaded:opacity-100',
      isPage && 'object-top',
    )}
    onLoad={({ currentTarget }) => {
      currentTarget.setAttribute('data-loaded', '')
      onSize?.(currentTarget.naturalWidth, currentTarget.naturalHeight)
    }}
  />
)
