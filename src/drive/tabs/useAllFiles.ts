import { useState, useSyncExternalStore } from 'react'
import { PagedList, type PagedListConfig } from '@/localdata/queryCache/PagedList'
import { useListRefresh } from '@/localdata/queryCache/useLocalFirstPagedList'
import type { DriveItem } from '@/services/driveApi'
import type { MediaList } from './MediaTab'
import { newestFirst, timeOf } from './newestFirst'

/** `loadMore` adds at least this many files, unless there are no more. */
const MIN_NEW_FILES = 16
/**
 * A loaded file stays hidden until all newer files are loaded. If a list has fewer hidden files than this, it loads its
 * next page at the same time as the other lists, which is faster.
 */
const MIN_HIDDEN_FILES = 8

/**
 * Merges the lists of all types of files, newest first. Older files are only loaded when the user scrolls down to them.
 */
class AllFiles {
  private readonly lists: readonly PagedList<DriveItem>[]
  private listener: (() => void) | undefined
  private reading: Promise<void> | undefined
  private state: Omit<MediaList, 'refresh' | 'loadMore' | 'drop'>

  constructor(configs: readonly PagedListConfig<DriveItem>[]) {
    this.lists = configs.map((config) => new PagedList(config))
    this.state = this.join()
  }

  getState = () => this.state

  subscribe = (listener: () => void): (() => void) => {
    this.listener = listener
    const stops = this.lists.map((list) => list.subscribe(this.publish))
    return () => {
      this.listener = undefined
      stops.forEach((stop) => stop())
    }
  }

  private publish = (): void => {
    this.state = this.join()
    this.listener?.()
  }

  private join() {
    const states = this.lists.map((list) => list.getState())
    // Shows nothing until every list has its first page. Otherwise files would be inserted above those already shown.
    const isKnown = states.every(({ page, hasFailed }) => page || hasFailed)
    const items = isKnown ? newestFirst(states) : []
    return {
      items,
      total: states.reduce((sum, { total }) => sum + total, 0),
      loading: !items.length && states.some(({ loading }) => loading),
      loadingMore: !!this.reading,
      hasMore: states.some((state) => state.hasMore && !state.isOffline),
      hasFailed: states.some(({ hasFailed }) => hasFailed),
      isOffline: states.some(({ isOffline }) => isOffline),
      failure: states.find(({ failure }) => failure)?.failure,
    }
  }

  refresh = async (): Promise<void> => {
    await Promise.all(this.lists.map((list) => list.refresh()))
  }
  drop = (ids: readonly string[]): void => this.lists.forEach((list) => list.drop(ids))

  loadMore = (): Promise<void> => {
    this.reading ??= this.readOn().finally(() => {
      this.reading = undefined
      this.publish()
    })
    this.publish()
    return this.reading
  }

  private async readOn(): Promise<void> {
    const enough = this.state.items.length + MIN_NEW_FILES
    const stuck = new Set<PagedList<DriveItem>>()
    const isDue = (list: PagedList<DriveItem>) => {
      const state = list.getState()
      const end = timeOf(this.state.items.at(-1))
      const hiddenCount = state.items.filter((item) => timeOf(item) < end).length
      // True if older files of the other lists stay hidden until this list has loaded its next page. Checking
      // `hiddenCount` isn't enough, because the server may not sort the files by time.
      const isHoldingBack = timeOf(state.items.at(-1)) >= end
      return state.hasMore && (isHoldingBack || hiddenCount < MIN_HIDDEN_FILES) && !stuck.has(list)
    }
    let due = this.lists.filter(isDue)
    while (due.length && this.state.items.length < enough) {
      const readPage = async (list: PagedList<DriveItem>) => {
        const { page } = list.getState()
        await list.loadMore()
        if (list.getState().page === page) stuck.add(list)
      }
      await Promise.all(due.map(readPage))
      due = this.lists.filter(isDue)
    }
  }

  /** The first list contains the photos. The image viewer only pages through them. */
  get photos() {
    const { getState: read, loadMore, refresh } = this.lists[0]!
    return { read, loadMore, refresh }
  }
}

/** All files of a folder, in one list. */
export function useAllFiles(configs: readonly PagedListConfig<DriveItem>[]) {
  const [allFiles] = useState(() => new AllFiles(configs))
  const state = useSyncExternalStore(allFiles.subscribe, allFiles.getState)
  useListRefresh(state.items.length, 'drive', allFiles.refresh)
  const { refresh, loadMore, drop, photos } = allFiles
  return { ...state, refresh, loadMore, drop, photos }
}
