import { createStore } from 'zustand'
import { messageOf } from '@/core/text/messageOf'
import { ProjectConversationApi, type WorkspaceEntry, type WorkspaceListing } from '@/services/ProjectConversationApi'
import { levelsOf, sortEntries } from './workspacePaths'

/** The content of a subfolder, loaded when the user opens it. */
export interface FolderLevel {
  entries: readonly WorkspaceEntry[]
  isLoading?: boolean
  hasFailed?: boolean
  /** There are more entries than the server has listed. */
  isCut?: boolean
}

interface FolderState {
  listing?: WorkspaceListing
  /** Contents of the subfolders, by path. */
  levels: ReadonlyMap<string, FolderLevel>
  isLoading: boolean
  error?: string
  /** The files are on the cloud PC, which is still starting. */
  isWaking: boolean
  /** Increased when the user presses "refresh". The tree then closes all folders, so that they are loaded again. */
  generation: number
}

const MAX_LOOKS = 30

/** The files of a project's folder, read level by level. */
export class ProjectFolder {
  readonly store = createStore<FolderState>(() => ({
    levels: new Map(),
    isLoading: false,
    isWaking: false,
    generation: 0,
  }))
  private asked = 0
  private looks = 0

  constructor(private readonly projectId: string) {}

  /**
   * Loads the top level. `wake` is true when the user has pressed "refresh": this also starts the cloud PC and closes
   * all folders. Returns false if loading has failed, or if another call has started in the meantime.
   */
  readonly load = async ({ wake = false, isSilent = false } = {}): Promise<boolean> => {
    const own = ++this.asked
    this.store.setState((state) => ({ isLoading: state.isLoading || !isSilent, error: undefined }))
    try {
      const listing = await ProjectConversationApi.listFolder(this.projectId, { wake })
      // Another call has started in the meantime, and will show a newer list.
      if (own !== this.asked) return false
      this.show(listing, wake)
      return true
    } catch (failure) {
      if (own === this.asked) this.store.setState({ isLoading: false, error: messageOf(failure, '项目文件加载失败') })
      return false
    }
  }

  /** Called every few seconds while the cloud PC is starting. */
  readonly pollWhileWaking = async (): Promise<void> => {
    this.looks += 1
    await this.load({ isSilent: true })
    if (this.looks >= MAX_LOOKS) this.store.setState({ isWaking: false })
  }

  readonly open = async (path: string): Promise<void> => {
    const { listing, levels, generation } = this.store.getState()
    const known = levels.get(path)
    if (listing?.isComplete || (known && !known.hasFailed)) return
    const show = (level: FolderLevel) => {
      // This result is outdated: all folders were closed and reset after the request had started.
      if (this.store.getState().generation !== generation) return
      this.store.setState((state) => ({ levels: new Map(state.levels).set(path, level) }))
    }
    show({ entries: known?.entries ?? [], isLoading: true })
    try {
      const { source, entries, truncated } = await ProjectConversationApi.listFolder(this.projectId, { path })
      show(source === 'live' ? { entries: sortEntries(entries), isCut: truncated } : { entries: [], hasFailed: true })
    } catch {
      show({ entries: known?.entries ?? [], hasFailed: true })
    }
  }

  private show(listing: WorkspaceListing, isNew: boolean): void {
    const whole = listing.isComplete ? levelsOf(listing.entries) : undefined
    const entries = sortEntries(whole?.get('') ?? listing.entries)
    const levels = whole && new Map([...whole].map(([path, level]) => [path, { entries: sortEntries(level) }]))
    const isUp = listing.nodeOnline || listing.source === 'live'
    if (listing.waking || isUp) this.looks = 0
    this.store.setState((state) => ({
      listing: { ...listing, entries },
      levels: levels ?? (isNew ? new Map() : state.levels),
      generation: state.generation + (isNew ? 1 : 0),
      isLoading: false,
      isWaking: listing.waking || (state.isWaking && !isUp),
    }))
  }
}
