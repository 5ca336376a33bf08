import type { ComponentProps, ComponentType, ReactNode } from 'react'
import type { DriveItem } from '@/services/driveApi'
import type { NameSheet } from '@/ui/sheets/NameSheet'
import type { Choice } from '../files/ChosenFiles'
import type { DriveSpace } from '../files/DriveSpace'

interface MediaWords {
  noun: string
  /** For texts such as 共 30 张图片. */
  unit: string
  fallbackName: string
  empty: string
  emptyInVault: string
  emptyAction?: ReactNode
  /** Texts of the rename dialog that differ from those for files. */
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

/** With `Tile`, files and folders share one grid. With `Tiles`, files have their own layout, such as rows of photos. */
type MediaTiles =
  | { Tile: ComponentType<FileProps>; Tiles?: undefined }
  | { Tiles: ComponentType<FilesProps>; Tile?: undefined }

/** How one tab shows its files. */
export type MediaLook = MediaWords &
  MediaTiles & {
    Row: ComponentType<FileProps>
    /** The tab shows web pages. They have their own texts and actions, and are all loaded at once. */
    isPages?: boolean
    /**
     * Music files are shown with the title from their tags. The rename dialog contains this title, not the file name.
     */
    hasTitles?: boolean
    /** The tab contains several types of files. */
    mixes?: boolean
  }

/**
 * In a tab with several types of files, web pages can't be selected, because the actions for files don't work for them.
 * Only a file picker allows it.
 */
export const choiceOf = ({ category }: DriveItem, { mixes }: Pick<MediaLook, 'mixes'>): Choice =>
  mixes && category === 'webpage' ? 'picked' : 'together'
