/*
 * Draws one day of the file list, under its date, as a sequence of runs that hold either folders
 * or files. The section picks the layout around the runs, and `FilesInRun` picks the component for
 * the entries inside it, so both decisions must match. Both components are memoized with their own
 * comparison, so a change in one run leaves the other runs as they are.
 */
import { Fragment, memo, type ReactNode } from 'react'
import type { DriveFolder, DriveItem } from '@/services/driveApi'
import { ListGroup } from '@/ui/page/ListGroup'
import { DriveGrid } from '../files/DriveGrid'
import type { DriveSpace } from '../files/DriveSpace'
import type { DriveViewMode } from '../files/useDriveViewMode'
import { DriveFolderCard, DriveFolderRow } from '../folders/DriveFolderCard'
import { isSameDay, isSameRun, type DriveDay, type Run } from './driveDays'
import type { MediaLook } from './MediaLook'

interface DriveDaySectionProps {
  day: DriveDay
  /**
   * Not compared by the memoized components either, so a new look alone doesn't cause a rerender.
   */
  look: MediaLook
  viewMode: DriveViewMode
  /** Must stay the same object, because the memoized section doesn't rerender when only this changes. */
  open: { file: (item: DriveItem) => void; folder: (folder: DriveFolder) => void }
  space: DriveSpace
}

/**
 * Used when files bring their own layout through `Tiles`. Each run then takes the full width.
 */
const RunsBelowEachOther = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-1 gap-3">{children}</div>
)

/**
 * The files of one day. `content-visibility` skips the layout of days far from the viewport. It also cuts off
 * everything outside of the section, so the padding leaves space for focus rings.
 */
export const DriveDaySection = memo(
  ({ day, ...props }: DriveDaySectionProps) => {
    // List mode always uses one group. Otherwise a look with `Tile` puts all runs into one shared
    // grid, and a look with `Tiles` stacks them.
    const Runs = props.viewMode === 'list' ? ListGroup : props.look.Tile ? DriveGrid : RunsBelowEachOther
    return (
      <section
        aria-label={day.label}
        className="-mx-1 px-1 [contain-intrinsic-size:auto_24rem] [content-visibility:auto]"
      >
        <h2 className="pb-2 text-xs text-muted-foreground">{day.label}</h2>
        <Runs>
          {day.runs.map((run, at) => (
            <FilesInRun key={at} run={run} {...props} />
          ))}
        </Runs>
      </section>
    )
  },
  (one, other) => isSameDay(one.day, other.day) && one.viewMode === other.viewMode && one.space === other.space,
)

/**
 * The runs have their position as key, so this comparison decides whether the run at a position
 * has to be drawn again.
 */
const FilesInRun = memo(
  ({ run, look, viewMode, open, space }: Omit<DriveDaySectionProps, 'day'> & { run: Run }) => {
    const { folders, items } = run
    const isList = viewMode === 'list'
    // Undefined only outside of list mode for a look with `Tiles`, since every look has a `Row`.
    const File = isList ? look.Row : look.Tile
    if (folders) {
      // If `File` is set, the section has already opened a list or grid that the folders can join,
      // so they need no wrapper. Below `Tiles` there is only a single column, so the folders bring
      // their own grid.
      const Folders = File ? Fragment : DriveGrid
      const Folder = isList ? DriveFolderRow : DriveFolderCard
      return (
        <Folders>
          {folders.map((folder) => (
            <Folder key={folder.id} folder={folder} onOpen={() => open.folder(folder)} />
          ))}
        </Folders>
      )
    }
    if (File)
      return items.map((item) => <File key={item.id} item={item} space={space} onOpen={() => open.file(item)} />)
    // The whole run goes to one component, because a layout such as rows of photos depends on the
    // neighbouring items.
    return look.Tiles && <look.Tiles items={items} onOpen={open.file} space={space} />
  },
  (one, other) => isSameRun(one.run, other.run) && one.viewMode === other.viewMode && one.space === other.space,
)
