import type { ReactNode } from 'react'
import type { DriveItem } from '@/services/driveApi'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { PhotoRows } from '../album/PhotoRows'
import { DriveGrid, DriveGridCard } from '../files/DriveGrid'

interface PictureTilesProps {
  items: readonly DriveItem[]
  onOpen: (item: DriveItem) => void
  /** Accessible name for pictures that have no file name. */
  noun: string
  sizeOf: (item: DriveItem) => { width: number; height: number }
  children: (item: DriveItem) => ReactNode
}

/** Pictures without captions: squares on a phone, rows that keep their aspect ratios on wider screens. */
export function PictureTiles({ items, onOpen, noun, sizeOf, children }: PictureTilesProps) {
  const isMobile = useIsMobile()
  const tileOf = (item: DriveItem) => {
    const { width, height } = sizeOf(item)
    return (
      <DriveGridCard
        key={item.id}
        id={item.id}
        name={item.filename || noun}
        onOpen={() => onOpen(item)}
        isPhoto
        hasCaption={false}
        ratio={isMobile ? 1 : width / height}
        picture={children(item)}
      />
    )
  }
  if (isMobile) return <DriveGrid>{items.map(tileOf)}</DriveGrid>
  return (
    // A day with many files has several of these blocks. The negative margin makes the gap between them as small as the
    // one between rows.
    <div data-photo-rows="" className="[[data-photo-rows]+&]:-mt-2">
      <PhotoRows photos={items} sizeOf={sizeOf} rowHeight={110} perRow={3} singleHeight={160}>
        {tileOf}
      </PhotoRows>
    </div>
  )
}
