import { useState, useSyncExternalStore } from 'react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { hasMorePages, PagedList, type PagedListConfig } from '@/localdata/queryCache/PagedList'
import type { DriveItem } from '@/services/driveApi'
import type { MediaList } from './MediaTab'
import { newestFirst, timeOf } from './newestFirst'

/** So many more files come with one question, unless there are no more. */
const ENOUGH = 16
/** A list is read on before its last file is shown: then the kinds are asked for together, and not in turn. */
const FEW = 8

/** The lists of all kinds as one, each read as far as the newest files of all need it. */
class Everything {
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
    // Until each kind has said what there is, its files would push in above the others.
    const isKnown = states.every(({ page, hasFailed }) => page || hasFailed)
    const items = isKnown ? newestFirst(states) : []
    return {
      items,
      total: states.reduce((sum, { total }) => sum + total, 0),
      loading: !items.length && states.some(({ loading }) => loading),
      loadingMore: !!this.reading,
      hasMore: states.some((state) => hasMorePages(state) && !state.isOffline),
      hasFailed: states.some(({ hasFailed }) => hasFailed),
      isOffline: states.some(({ isOffline }) => isOffline),
      failure: states.find(({ failure }) => failure)?.failure,
    }
  }

  refresh = async (): Promise<void> => {
    await Promise.all(this.lists.map((list) => list.refresh()))
  }
  catchUp = async (): Promise<void> => {
    await Promise.all(this.lists.map((list) => list.catchUp()))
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
    const enough = this.state.items.length + ENOUGH
    const stuck = new Set<PagedList<DriveItem>>()
    const isDue = (list: PagedList<DriveItem>) => {
      const state = list.getState()
      const end = timeOf(this.state.items.at(-1))
      const waiting = state.items.filter((item) => timeOf(item) < end).length
      // The server's order need not be that of time: then much waits in the very list that holds back the others.
      const isHoldingBack = timeOf(state.items.at(-1)) >= end
      return hasMorePages(state) && (isHoldingBack || waiting < FEW) && !stuck.has(list)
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

  /** Its first list has the photos: the viewer goes on in them alone. */
  get photos() {
    const { getState: read, loadMore, catchUp } = this.lists[0]!
    return { read, loadMore, catchUp }
  }
}

/** All files of a folder. */
export function useEverything(configs: readonly PagedListConfig<DriveItem>[]) {
  const [everything] = useState(() => new Everything(configs))
  const state = useSyncExternalStore(everything.subscribe, everything.getState)
  useRefreshOnFocus({ active: true, onRefresh: everything.catchUp })
  const { refresh, loadMore, drop, photos } = everything
  return { ...state, refresh, loadMore, drop, photos }
}
