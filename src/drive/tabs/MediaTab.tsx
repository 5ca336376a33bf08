import { useEffect, useEffectEvent, useState, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useToday } from '@/core/activity/useToday'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import type { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import type { DriveFolder, DriveItem } from '@/services/driveApi'
import { Button } from '@/ui/form/Button'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { DateScrubber } from '@/ui/lists/DateScrubber'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { useListKeyboardNavigation } from '@/ui/lists/useListKeyboardNavigation'
import { useStableHandlers } from '@/ui/useStableHandlers'
import { ChosenFilesArea } from '../files/ChosenFiles'
import { DriveSelectionBar } from '../files/DriveSelectionBar'
import type { DriveSpace } from '../files/DriveSpace'
import { useDriveSelection, type DriveSelection } from '../files/useDriveSelection'
import { useDriveViewMode } from '../files/useDriveViewMode'
import { folderEntryId } from '../folders/DriveFolderCard'
import { folderMenuOf } from '../folders/folderMenuOf'
import type { DriveFolderActions } from '../folders/useDriveFolderEdits'
import { groupDriveDays, type DriveDay, type Run } from './driveDays'
import { DriveDaySection } from './DriveDaySection'
import { EmptyTabContent } from './EmptyTabContent'
import { choiceOf, type MediaLook } from './MediaLook'
import { timeOf } from './newestFirst'
import { useFileActions } from './useFileActions'

/** Turns the tab into a file picker: a tap selects or deselects a file instead of opening it. */
export interface DrivePicker {
  pickedIds: ReadonlySet<string>
  onToggle: (item: DriveItem) => void
}

export interface DriveTabProps {
  space: DriveSpace
  folderId: string | null
  /** Shown among the files. */
  folders?: readonly DriveFolder[]
  isLoadingFolders?: boolean
  /** Set if the folders could not be loaded. */
  onRetryFolders?: () => void
  folderActions?: DriveFolderActions
  picker?: DrivePicker
  /** Opens the tab of the web pages. */
  onShowPages?: () => void
  scrollContainer: HTMLElement | null
  /** The element in which the active tab shows how many files it has. */
  summarySlot: HTMLElement | null
}

/** The part of a paged list that a tab needs. */
export type MediaList = Pick<
  ReturnType<typeof useLocalFirstPagedList<DriveItem>>,
  | 'items'
  | 'total'
  | 'loading'
  | 'loadingMore'
  | 'hasMore'
  | 'hasFailed'
  | 'isOffline'
  | 'failure'
  | 'refresh'
  | 'loadMore'
  | 'drop'
>

interface MediaTabProps extends DriveTabProps {
  look: MediaLook
  list: MediaList
  onOpen: (item: DriveItem) => void
  onGone?: (ids: readonly string[]) => void
  banner?: ReactNode
  children?: ReactNode
}

/** The files of a tab, grouped by the day on which they were added. */
export function MediaTab(props: MediaTabProps) {
  const { look, list, space, folderId, folders = [], folderActions, picker, scrollContainer } = props
  const { summarySlot, onRetryFolders } = props
  const { items, loading, loadingMore, hasMore, hasFailed, total } = list
  // Folders older than the last loaded file aren't shown yet. Otherwise each loaded page would push them down while the
  // user tries to tap them.
  const end = hasMore && !hasFailed ? timeOf(items.at(-1)) : 0
  const reached = folders.filter((folder) => timeOf(folder) >= end)
  const { viewMode } = useDriveViewMode()
  const { pageActive, segmentActive } = usePageActivity()
  const isOnView = pageActive && segmentActive
  const days = groupDriveDays(items, reached, useToday())
  const files = days.flatMap(({ runs }) => runs.flatMap((run) => run.items ?? []))

  const own = useDriveSelection(
    files.filter((item) => choiceOf(item, look) === 'together').map(({ id }) => id),
    folders.map(({ id }) => folderEntryId(id)),
  )
  const selection: DriveSelection = picker
    ? {
        ...own,
        items: [],
        ids: picker.pickedIds,
        toggle: (id) => files.filter((item) => item.id === id).forEach(picker.onToggle),
      }
    : own
  const gone = (ids: readonly string[]) => {
    list.drop(ids)
    useAudioPlayerStore.getState().remove(({ id }) => ids.includes(id))
    props.onGone?.(ids)
  }
  // Removes files from this list if they were deleted in the image viewer, or moved into or out of the private space
  // somewhere in the app.
  const follow = useEffectEvent((event: Event) => {
    const { fileIds, privacy, isDeleted } = (event as CustomEvent<PrivacyChange>).detail
    if (isDeleted || privacy !== space.isPrivate) gone(fileIds)
  })
  useEffect(() => {
    window.addEventListener('privacy:vault-changed', follow)
    return () => window.removeEventListener('privacy:vault-changed', follow)
  }, [])
  const { actions, dialogs } = useFileActions({
    space,
    folderId,
    selection,
    selected: files.filter(({ id }) => selection.ids.has(id)),
    look,
    onOpen: props.onOpen,
    onGone: gone,
    onMoved: list.drop,
  })
  const chosenFolder = folders.find(({ id }) => selection.ids.has(folderEntryId(id)))
  const open = useStableHandlers({
    file: picker?.onToggle ?? props.onOpen,
    folder: (folder: DriveFolder) => folderActions?.onOpen(folder),
  })
  const listRef = useArrowKeys(days, viewMode === 'list' && isOnView)

  const counts = [
    folders.length > 0 && `共 ${folders.length} 个文件夹`,
    `${look.isPages && folders.length ? '' : '共 '}${total} ${look.unit}`,
  ]
  // A list that could not be loaded must not be reported as empty.
  const isUnknown = !items.length && (loading || hasFailed)
  const summary = isUnknown ? '' : counts.filter(Boolean).join(' · ')
  return (
    <div ref={listRef}>
      {isOnView && summarySlot && createPortal(summary, summarySlot)}
      {props.banner}
      {items.length > 0 && onRetryFolders && (
        <p role="status" className="mb-3 flex items-center gap-2 rounded-control bg-fill py-1 pr-1 pl-3 text-xs">
          <span className="grow">文件夹加载失败</span>
          <Button variant="ghost" size="sm" onClick={onRetryFolders}>
            重试
          </Button>
        </p>
      )}
      {days.length > 0 && (
        <ChosenFilesArea selection={selection} isPicking={!!picker} scrollContainer={scrollContainer}>
          <div className="grid grid-cols-1 gap-5 tablet:gap-6">
            {days.map((day) => (
              <DriveDaySection key={day.key} day={day} look={look} viewMode={viewMode} open={open} space={space} />
            ))}
          </div>
        </ChosenFilesArea>
      )}
      {!items.length && <EmptyTabContent tab={props} look={look} list={list} />}
      {/* The folders may be shown before the files are loaded. Without 加载中, there would seem to be no files. */}
      {(loading ? folders.length > 0 : items.length > 0 || !hasFailed) && (
        <LoadMoreTrigger
          hasMore={hasMore}
          isLoading={loading || loadingMore}
          onReached={() => void list.loadMore()}
          endText={days.length > 0 && !look.isPages ? '已加载全部' : undefined}
        />
      )}
      {dialogs}
      {props.children}
      {!picker && (
        <DriveSelectionBar
          count={selection.count}
          allSelected={selection.allSelected}
          onToggleAll={chosenFolder ? undefined : selection.toggleAll}
          onCancel={selection.clear}
          actions={chosenFolder && folderActions ? folderMenuOf(chosenFolder, folderActions, selection.clear) : actions}
        />
      )}
      <DateScrubber groups={days} scrollContainer={scrollContainer} />
    </div>
  )
}

const idsOf = ({ folders, items }: Run): string[] =>
  folders ? folders.map(({ id }) => folderEntryId(id)) : items.map(({ id }) => id)

/** On a computer the arrow keys move the focus from row to row, and Enter presses the row's button. */
function useArrowKeys(days: readonly DriveDay[], isList: boolean) {
  const { mode, hasFinePointer } = useLayoutMode()
  const [activeId, setActiveId] = useState<string | null>(null)
  const { containerRef } = useListKeyboardNavigation({
    items: days.flatMap((day) => day.runs).flatMap(idsOf),
    activeId,
    onActiveChange: (id) => {
      setActiveId(id)
      const row = containerRef.current?.querySelector(`[data-list-row-id="${CSS.escape(id)}"]`)
      row?.querySelector('button')?.focus({ preventScroll: true })
    },
    enabled: isList && hasFinePointer && isPcLayoutMode(mode),
  })
  return containerRef
}
