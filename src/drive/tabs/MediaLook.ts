import type { ComponentProps, ComponentType, ReactNode } from 'react'
import type { DriveItem } from '@/services/driveApi'
import type { NameSheet } from '@/ui/sheets/NameSheet'
import type { Choice } from '../files/ChosenFiles'
import type { DriveSpace } from '../files/DriveSpace'

interface MediaWords {
  noun: string
  /** 共 30 张图片 */
  unit: string
  fallbackName: string
  empty: string
  emptyInVault: string
  emptyAction?: ReactNode
  /** Where the words are others than those for files. */
  renaming?: Partial<Pick<ComponentProps<typeof NameSheet>, 'title' | 'label' | 'placeholder' | 'maxLength'>>
  afterDeletion?: string
}

interface FileProps {
  item: DriveItem
  onOpen: () => void
  space: DriveSpace
}

interface FilesProps {
  items: readonly DriveItem[]
  onOpen: (item: DriveItem) => void
  space: DriveSpace
}

/** Either each file is a tile, in one grid with the folders, or files that follow each other are laid out together. */
type MediaTiles =
  | { Tile: ComponentType<FileProps>; Tiles?: undefined }
  | { Tiles: ComponentType<FilesProps>; Tile?: undefined }

/** How one kind of file is shown. */
export type MediaLook = MediaWords &
  MediaTiles & {
    Row: ComponentType<FileProps>
    /** Web pages come all at once, can be opened from the bar, and have words of their own for some actions. */
    isPages?: boolean
    /** Music is known by the title in its tags. */
    hasTitles?: boolean
    /** Shows things of several kinds. */
    mixes?: boolean
  }

/** Among files, web pages can't be chosen: what is done with files is refused for them. */
export const choiceOf = ({ category }: DriveItem, { mixes }: Pick<MediaLook, 'mixes'>): Choice =>
  mixes && category === 'webpage' ? 'picked' : 'together'
