import { createStore } from 'zustand/vanilla'
import { isNotFound, isRefusal } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { waitAtMost } from '@/core/link/waitAtMost'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { runExclusive } from '@/core/storage/runExclusive'
import { formatClockTime } from '@/core/text/dateTexts'
import { getCurrentUserId } from '@/localdata/currentUser'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { SyncEngine } from '@/sync/SyncEngine'
import { resolvePlaceName } from '../cards/usePlaceName'
import type { Jotting } from '../jottings/list/jotting'
import type { SavedJotting } from '../jottings/sending/JottingHost'
import { showWhileSaving, showWrittenDiary, withPhotoSizes } from '../list/diaryCaches'
import { diaryDrafts, withoutObjectUrls, type DiaryDraft } from './diaryDrafts'
import {
  baseOfSent,
  changedFields,
  emptyForm,
  newDiary,
  patchOf,
  readForm,
  restoreUnsaved,
  shownChanges,
  withoutJotted,
  type DiaryForm,
  type DiaryFormPhoto,
} from './diaryForm'
import { PLACE_MAX_LENGTH } from './facts/DiaryPlaceField'
import { loadDayNotes, type DiaryDay } from './loadDiaryDay'
import { arrivedPhotos } from './notes/dayNotes'
import { isBeingOrganised, organiseDay } from './organiseDay'
import { PendingPhotos } from './photos/PendingPhotos'
import { replaceLocalPhotoIds } from './photos/replaceLocalPhotoIds'
import { readForWriting } from './readForWriting'
import { findDiary } from './storeAbandonedDiaries'
import { watchPage } from './watchPage'
import { newState, type DiaryWriterOptions, type DiaryWriterState } from './writerState'

const SAVE_DELAY_MS = 3_000
const DRAFT_DELAY_MS = 300
const SAVED_SHOWN_MS = 2_000
const NEWER_VERSION_MS = 5_000
const LEAVING_MS = 4_000

/**
 * Loads a diary for writing, keeps a draft of every change on the device, and saves after a pause in typing. While the
 * page is open, it saves to the server. Once the page is left, it saves to the device's database, and adds photos and
 * spoken text that arrive late.
 */
export class DiaryWriter {
  readonly state
  /** Aborted when the page is left. */
  private visit = new AbortController()
  private page!: ReturnType<typeof diaryDrafts.openPage>
  private clientId = generateUuid()
  private writtenAt = Date.now()
  /**
   * The version that `create` has sent. It is kept until a response arrives, because another attempt has to send the
   * same one.
   */
  private sent: DiaryForm | undefined
  /** The diary to edit could not be loaded yet, so there is no saved version to compare the form with. */
  private isUnread = false
  /**
   * `updatedAt` of the version that was last loaded or saved here. Another value on the server means that another
   * device has changed the diary.
   */
  private version: string | undefined
  /** The server's id of a diary that was created on this device. */
  serverId: string | undefined
  private loading: Promise<void> | undefined
  private running: Promise<boolean> | undefined
  private organising: Promise<void> | undefined
  private readonly photos = new PendingPhotos({
    count: (uploading) => this.state.setState({ uploading }),
    take: (photo) => void this.add(({ images }) => ({ images: [...images, photo] })),
    keep: () => (this.isOpen ? this.keepDraft() : this.photos.release()),
  })
  /** Ids of jottings whose photos are not added again. Otherwise photos that the user has removed would come back. */
  private readonly followed = new Set<string>()
  private hasLocated = false
  /** The user has typed or emptied the place, so the device's position must not replace it. */
  private isPlaceTyped = false
  private run = 0
  private saveTimer: ReturnType<typeof setTimeout> | undefined
  private draftTimer: ReturnType<typeof setTimeout> | undefined
  private statusTimer: ReturnType<typeof setTimeout> | undefined

  constructor(public options: DiaryWriterOptions) {
    this.state = createStore(() => newState(options))
  }

  get isOpen(): boolean {
    return !this.visit.signal.aborted
  }

  private get isAtWork(): boolean {
    return !!this.running || !!this.organising || (this.hasChanges && this.isWorthSaving())
  }

  get hasChanges(): boolean {
    const { form, saved } = this.state.getState()
    return changedFields(form, saved).length > 0
  }

  /** Nothing was written here, and no photo is being uploaded. */
  get isUntouched(): boolean {
    const { diaryId, uploading, view } = this.state.getState()
    return view === 'diary' && !diaryId && !uploading && !this.hasChanges
  }

  /** Loads the diary and its unsaved changes. Returns the function to call when the page is left. */
  open = (): (() => void) => {
    this.visit = new AbortController()
    // If the user comes back before everything is saved, the page continues with the text that is still in memory.
    if (!this.isAtWork) {
      Object.assign(this, { hasLocated: false, isPlaceTyped: false, page: diaryDrafts.openPage(this.options.userId) })
      void this.load()
    } else if (this.options.editId) this.state.setState({ view: 'diary' })
    this.page.hold()
    const stopWatching = watchPage({
      keep: () => this.keepDraft(),
      hide: () => this.state.getState().view === 'diary' && void this.save(),
      comeBack: () => {
        void this.catchUp()
        void this.reloadNotes()
      },
    })
    return () => {
      stopWatching()
      clearTimeout(this.statusTimer)
      this.photos.release()
      this.keepDraft()
      this.visit.abort()
      this.run += 1
      // Saving is only possible in the phase `ready`. If the user leaves while the diary is still loading, photos and
      // spoken text may arrive later and have to be saved.
      this.state.setState({ phase: 'ready' })
      const { diaryId, form, saved } = this.state.getState()
      const { hasChanges } = this
      const finishing = this.finish()
      if (diaryId && hasChanges) void showWhileSaving(diaryId, shownChanges(form, saved), finishing)
    }
  }

  load = (): Promise<void> => (this.loading = this.loadNow())

  private async loadNow(): Promise<void> {
    const run = ++this.run
    this.state.setState(({ saved }) => ({ phase: 'loading', form: saved, saveStatus: 'idle', hasSyncError: false }))
    const { editId, date } = this.options
    const { day, left } = await readForWriting(this.options)
    if (run !== this.run) return
    this.isUnread = !day && !!editId
    // The diary could not be loaded. An empty form must not be shown, because it would be saved over the diary.
    if (this.isUnread && !left) return this.state.setState({ phase: 'failed' })
    this.show(day ?? { notes: [] }, left?.draft)
    if (!editId && isBeingOrganised(date)) void this.organise()
    this.keepDraft()
    left?.drop()
  }

  private show({ notes, diary, photos = [] }: DiaryDay, draft: DiaryDraft | undefined): void {
    const { date, editId = '', view, startsWithNotes } = this.options
    const blank = { ...emptyForm(date, formatClockTime(new Date())), images: photos }
    const saved = diary ? readForm(diary, date) : this.isUnread && draft ? draft.base : blank
    const isBegun = !!draft?.form.content.trim()
    // A new diary gets the current time, unless its draft already has text.
    const restored = !draft ? saved : isBegun && !diary ? draft.form : restoreUnsaved(saved, draft.form, draft.base)
    // A photo from a jotting is left out if the jotting has been deleted since.
    const isThere = ({ id, noteId }: DiaryFormPhoto) => !noteId || photos.some((photo) => photo.id === id)
    const diaryId = diary?.id ?? (draft?.diaryId || editId)
    const form = isBegun || diaryId ? restored : { ...restored, images: restored.images.filter(isThere) }
    if (draft && isBegun) Object.assign(this, { clientId: draft.clientId, sent: draft.sent })
    const hasNotes = notes.length > 0 || startsWithNotes
    this.version = diary?.updatedAt
    this.state.setState({
      phase: 'ready',
      notes,
      hasNotes: notes.length > 0,
      saved,
      form,
      diaryId,
      view: isBegun || !hasNotes ? 'diary' : view,
    })
    this.plan()
    if (diary?.location?.trim() && !saved.location) void this.namePlace(diary.location)
  }

  /**
   * Loads the changes of other devices when the user comes back to an open page, so that the next save doesn't
   * overwrite them.
   */
  private async catchUp(): Promise<void> {
    const { phase, diaryId, saved } = this.state.getState()
    if (phase !== 'ready' || !diaryId || this.running) return
    const diary = await DiariesApi.getById(diaryId).catch(() => undefined)
    const isOutdated = () => !this.isOpen || !!this.running || this.state.getState().saved !== saved
    if (diary && diary.updatedAt !== this.version) await this.mergeNewerVersion(diary, isOutdated)
  }

  /** Follows jottings that another device has edited or deleted. */
  private async reloadNotes(): Promise<void> {
    const { notes } = this.state.getState()
    const now = notes.length ? await loadDayNotes(this.options.date).catch(() => undefined) : undefined
    // The user may have edited one of them meanwhile.
    if (!now || notes !== this.state.getState().notes) return
    const find = (id: string) => now.find((note) => note.id === id)
    // Once the diary is saved, it keeps the photos of jottings that are deleted elsewhere.
    if (!this.state.getState().diaryId) notes.forEach(({ id }) => find(id) ?? this.forgetNote(id))
    this.state.setState({ notes: notes.flatMap(({ id }) => find(id) ?? []) })
  }

  /**
   * Loads the changes of other devices before a save, so that it doesn't overwrite them. `catchUp` alone would miss
   * changes that another device makes while this page stays open.
   */
  private async loadNewerVersion(diaryId: string, isLocal: boolean): Promise<void> {
    const ask = () => DiariesApi.getById(diaryId).catch(() => undefined)
    const diary = await (isLocal ? findDiary(diaryId) : waitAtMost(NEWER_VERSION_MS, ask()))
    if (diary && diary.updatedAt !== this.version) await this.mergeNewerVersion(diary)
  }

  private async mergeNewerVersion(diary: DiaryEntry, isOutdated = () => false): Promise<void> {
    const stored = readForm(diary, this.options.date)
    const known = this.state.getState()
    const named = await replaceLocalPhotoIds(stored, known.form, known.saved)
    if (isOutdated()) return
    this.version = diary.updatedAt
    this.state.setState(({ form, saved }) => ({
      saved: stored,
      form: restoreUnsaved(stored, named(form), named(saved)),
    }))
    this.plan()
  }

  /** Shows the name of a place that was stored as coordinates. If no name is found, the coordinates are kept. */
  private async namePlace(coordinates: string): Promise<void> {
    const run = this.run
    const name = await resolvePlaceName(coordinates)
    if (run === this.run && name && !this.state.getState().form.location.trim())
      this.change({ location: name.slice(0, PLACE_MAX_LENGTH) })
  }

  /** Called when the user has changed something. */
  change = (change: Partial<DiaryForm>): void => {
    this.writtenAt = Date.now()
    this.apply(change)
  }

  private apply(change: Partial<DiaryForm>): void {
    this.state.setState(({ form, saved, diaryId }) => {
      // When the user begins to write, the time is set to now, because the page may have been open for hours.
      const isFirstWord = !diaryId && !form.content.trim() && !!change.content?.trim()
      const time = isFirstWord && form.time === saved.time ? formatClockTime(new Date()) : form.time
      return { form: { ...form, time, ...change } }
    })
    this.plan()
  }

  /** Adds speech that was transcribed after the page was left. */
  addLateText = (join: (now: string) => string): void => void this.add(({ content }) => ({ content: join(content) }))

  /**
   * Adds photos or spoken text to the diary and saves them, even if they arrive after the user has left the page.
   */
  private async add(join: (now: DiaryForm) => Partial<DiaryForm>): Promise<void> {
    if (this.state.getState().phase === 'loading') await this.loading
    const take = () => this.apply(join(this.state.getState().form))
    if (this.isOpen) return take()
    if (getCurrentUserId() !== this.options.userId) return
    this.page.hold()
    await this.finish(async () => {
      const { diaryId } = this.state.getState()
      if (diaryId && !this.isOpen) await this.loadNewerVersion(diaryId, true).catch(() => undefined)
      return this.isOpen ? this.add(join) : take()
    })
  }

  /**
   * Saves to the device's database after the page was left. A new diary without text is not saved. Its mood or photos
   * stay in the draft until the user opens the same day again.
   */
  private async finish(takeMore?: () => Promise<void>): Promise<void> {
    const { page } = this
    const { saved } = this.state.getState()
    await this.organising
    await takeMore?.()
    await this.saveAll()
    this.keepDraft()
    page.release()
    if (this.state.getState().saved !== saved) void this.syncSaved()
  }

  /**
   * Syncs what was saved on the device, and stores the diary's id from the server. `writerOf` finds this writer by that
   * id if the diary is opened again.
   */
  private async syncSaved(): Promise<void> {
    await SyncEngine.sync()
    this.serverId = await diaryRepository.getServerId(this.state.getState().diaryId)
  }

  /** True for the first call of each visit: only then may the app locate the device by itself. */
  mayLocate = (): boolean => {
    const isFirst = !this.hasLocated
    this.hasLocated = true
    return isFirst
  }

  typePlace = (location: string): void => {
    this.isPlaceTyped = true
    this.change({ location })
  }

  takeFoundPlace = (location: string): void => {
    const { form, saved, diaryId } = this.state.getState()
    if (this.isPlaceTyped || form.location.trim()) return
    if (diaryId) this.change({ location })
    // Also changes `saved`, so that the place doesn't count as the user's change. Otherwise a draft would keep it: a user
    // who opens the page at home, and later opens it again somewhere else, would still see the place at home.
    else this.state.setState({ form: { ...form, location }, saved: { ...saved, location } })
  }

  addPhotos = (files: readonly File[]): void => this.photos.add(files)

  setView = (view: DiaryWriterState['view']): void => {
    this.state.setState({ view })
    this.plan()
  }

  /** Adds the photos of jottings that are written on this page to the diary. */
  followNotes = (notes: readonly SavedJotting[]): void => {
    const { notes: earlier } = this.state.getState()
    this.state.setState({ hasNotes: notes.length > 0 })
    earlier.forEach(({ id }) => this.followed.add(id))
    const added = notes.filter((note) => !this.followed.has(note.id)).flatMap(arrivedPhotos)
    added.forEach(({ noteId }) => this.followed.add(noteId))
    if (added.length) void this.add(({ images }) => ({ images: [...images, ...added] }))
  }

  changeNote = (id: string, change: Partial<Jotting>): void =>
    this.state.setState(({ notes }) => ({
      notes: notes.map((note) => (note.id === id ? { ...note, ...change } : note)),
    }))

  /** Removes a deleted jotting and its photos. */
  forgetNote = (id: string): void => {
    const { notes, form } = this.state.getState()
    this.state.setState({ notes: notes.filter((note) => note.id !== id) })
    const images = form.images.filter(({ noteId }) => noteId !== id)
    if (images.length < form.images.length) this.change({ images })
  }

  /** Stores a draft soon, and saves the diary after a pause in typing. */
  private plan(): void {
    clearTimeout(this.saveTimer)
    clearTimeout(this.draftTimer)
    this.draftTimer = setTimeout(() => this.keepDraft(), DRAFT_DELAY_MS)
    if (!this.hasChanges || !this.isWorthSaving() || this.state.getState().view === 'notes') return
    this.saveTimer = setTimeout(() => void this.save(), SAVE_DELAY_MS)
  }

  /** A new diary is only created once it has text. */
  private isWorthSaving(): boolean {
    const { form, diaryId } = this.state.getState()
    return Boolean(form.content.trim() || diaryId)
  }

  private keepDraft(): void {
    clearTimeout(this.draftTimer)
    const { phase, view, form, saved, diaryId } = this.state.getState()
    const kept = withoutObjectUrls({ ...form, images: [...form.images, ...this.photos.kept] })
    // Photos that only come from jottings need no draft: they are loaded with the jottings, and disappear when these
    // are deleted.
    const hasOwnChanges = changedFields(withoutJotted(kept), withoutJotted(saved)).length > 0
    if (phase !== 'ready' || (view === 'notes' && !hasOwnChanges)) return
    // After a sign-out nothing of the diary may stay on the device.
    if (getCurrentUserId() !== this.options.userId) return
    const { page, clientId, sent, writtenAt } = this
    if (!changedFields(kept, saved).length) page.drop()
    else page.keep({ form: kept, base: saved, diaryId, clientId, sent, writtenAt, isJoining: !!this.organising })
  }

  /** Saves the diary, one save at a time. Returns true if everything that was written is saved. */
  save = (): Promise<boolean> => {
    this.running ??= this.saveNow().finally(() => {
      this.running = undefined
    })
    return this.running
  }

  /**
   * Saves before the page is left, but doesn't wait long for a silent server. The save then continues in the
   * background, and the draft is kept until it is done.
   */
  leave = async (): Promise<boolean> => (await waitAtMost(LEAVING_MS, this.saveAll())) ?? true

  /** Saves a second time if something was written during the first save. */
  saveAll = async (): Promise<boolean> =>
    (await this.save()) || (this.state.getState().saveStatus !== 'error' && (await this.save()))

  private async saveNow(): Promise<boolean> {
    clearTimeout(this.saveTimer)
    const { phase, diaryId } = this.state.getState()
    if (phase !== 'ready' || !this.hasChanges || !this.isWorthSaving()) return true
    // The assistant is writing this diary. What the user writes meanwhile is added to its text afterwards.
    if (this.organising) return true
    clearTimeout(this.statusTimer)
    this.state.setState({ saveStatus: 'saving' })
    try {
      // Tabs load and save the diary one after the other, so that none of them overwrites the changes of another.
      const diary = await (diaryId ? runExclusive(`diary-edits:${diaryId}`, () => this.update(diaryId)) : this.create())
      if (!diary) {
        this.state.setState(({ form }) => ({ saved: form, saveStatus: 'idle', hasSyncError: false }))
        this.keepDraft()
        return true
      }
      this.state.setState({ diaryId: diary.id, saveStatus: 'saved', hasSyncError: false })
      this.statusTimer = setTimeout(() => this.state.setState({ saveStatus: 'idle' }), SAVED_SHOWN_MS)
      void showWrittenDiary(withPhotoSizes(diary, this.state.getState().form.images))
      this.plan()
      this.keepDraft()
      return !this.hasChanges
    } catch (failure) {
      appLogger.error('[CreateDiary] Failed to save diary', { error: failureText(failure) })
      this.state.setState({ saveStatus: 'error', hasSyncError: true })
      return false
    }
  }

  /** Returns undefined if the user has deleted the diary after the last change. */
  private async update(diaryId: string): Promise<DiaryEntry | undefined> {
    // If the page is left during a save, the changes are still sent to the server: only the server knows whether another
    // device has deleted the diary.
    const isLocal = !this.isOpen
    try {
      if (this.isUnread) await this.mergeNewerVersion(await DiariesApi.getById(diaryId))
      else await this.loadNewerVersion(diaryId, isLocal)
      this.isUnread = false
      const { form, saved } = this.state.getState()
      const diary = await DiariesApi.update(diaryId, patchOf(form, saved), { isLocal })
      this.version = diary.updatedAt
      this.state.setState({ saved: form })
      return diary
    } catch (failure) {
      const isGone = isNotFound(failure) && networkStatusMonitor.canRequest()
      if (!isGone) throw failure
      if (await DiariesApi.wasDeletedSince(this.writtenAt, diaryId)) return undefined
      // Another device has deleted the diary while it was being written here, so the text becomes a new diary.
      return this.create()
    }
  }

  /**
   * Creates the diary. If no response arrives, the next attempt sends the same version, because the server may already
   * have it and ignores a newer one with the same `clientId`. Later changes are saved after that.
   */
  private async create(): Promise<DiaryEntry> {
    const mayHaveArrived = !!this.sent
    const sent = (this.sent ??= this.state.getState().form)
    const { signal } = this.visit
    this.keepDraft()
    try {
      const diary = await DiariesApi.create(newDiary(sent, this.clientId), { mayHaveArrived, signal })
      this.sent = undefined
      this.clientId = generateUuid()
      this.version = diary.updatedAt
      const base = baseOfSent(diary, sent, this.state.getState().saved)
      this.state.setState({ saved: base })
      if (base !== sent) await this.mergeNewerVersion(diary)
      return diary
    } catch (failure) {
      if (isRefusal(failure)) this.sent = undefined
      throw failure
    }
  }

  /** Lets the assistant write the day's diary from its jottings. */
  organise = (): Promise<void> => {
    this.organising ??= this.organiseNow().finally(() => {
      this.organising = undefined
      this.state.setState({ isOrganising: false })
      // Saves what was written meanwhile.
      this.plan()
    })
    return this.organising
  }

  private async organiseNow(): Promise<void> {
    this.state.setState({ isOrganising: true })
    try {
      await this.running
      const diary = await organiseDay(this.options.date, (each) => each.updatedAt === this.version)
      // After a sign-out nothing of the diary may stay on the device.
      if (getCurrentUserId() !== this.options.userId) return
      void showWrittenDiary(diary)
      this.state.setState(({ form, saved }) => {
        const organised = { ...readForm(diary, this.options.date), date: saved.date, time: saved.time }
        // What the user has typed or chosen meanwhile is kept. `organise` then saves it.
        const next = restoreUnsaved(organised, form, saved)
        return { saved: organised, form: next, diaryId: diary.id, view: 'diary' as const }
      })
    } catch (failure) {
      appLogger.error('[CreateDiary] Failed to summarize', { error: failureText(failure) })
    }
  }
}
