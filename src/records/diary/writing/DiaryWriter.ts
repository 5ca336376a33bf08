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
import { diaryDrafts, withoutPassingUrls, type DiaryDraft } from './diaryDrafts'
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
import type { DiaryDay } from './loadDiaryDay'
import { arrivedPhotos } from './notes/dayNotes'
import { isBeingOrganised, organiseDay } from './organiseDay'
import { nameSentPhotos } from './photos/nameSentPhotos'
import { PhotosUnderWay } from './photos/PhotosUnderWay'
import { readForWriting } from './readForWriting'
import { findDiary } from './storeLeftDiaries'
import { watchPage } from './watchPage'
import { newState, type DiaryWriterOptions, type DiaryWriterState } from './writerState'

const SAVE_DELAY_MS = 3_000
const DRAFT_DELAY_MS = 300
const SAVED_SHOWN_MS = 2_000
const NEWS_MS = 5_000
const LEAVING_MS = 4_000

/**
 * One diary while it is being written: loads it, keeps every change on the device, and saves when the hand rests. An open
 * page saves to the server. Once it is left, the device takes what it had, and what comes late.
 */
export class DiaryWriter {
  readonly state
  /** Ends when the page is left. */
  private visit = new AbortController()
  private page!: ReturnType<typeof diaryDrafts.openPage>
  private clientId = generateUuid()
  private writtenAt = Date.now()
  /** What went out under the client id first, until an answer has come: the server may have it. */
  private sent: DiaryForm | undefined
  /** The diary that is to be changed could not be read yet, so nothing is known to compare with. */
  private isUnread = false
  /** Tells the diary that is known here from one that was changed elsewhere since. */
  private version: string | undefined
  /** Of a diary that was made on this device. */
  serverId: string | undefined
  private loading: Promise<void> | undefined
  private running: Promise<boolean> | undefined
  private organising: Promise<void> | undefined
  private readonly photos = new PhotosUnderWay({
    count: (uploading) => this.state.setState({ uploading }),
    take: (photo) => void this.add(({ images }) => ({ images: [...images, photo] })),
    keep: () => (this.isOpen ? this.keepDraft() : this.photos.release()),
  })
  /** Jottings whose photos were taken in. */
  private readonly followed = new Set<string>()
  private hasLocated = false
  /** What is typed, or emptied, is the user's word. */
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

  /** Nothing stands here, and nothing is on its way. */
  get isUntouched(): boolean {
    const { diaryId, uploading, view } = this.state.getState()
    return view === 'diary' && !diaryId && !uploading && !this.hasChanges
  }

  /** Loads the diary and what had not been saved of it. Gives back how to leave it. */
  open = (): (() => void) => {
    this.visit = new AbortController()
    // What the last page had under way goes on here.
    if (!this.isAtWork) {
      Object.assign(this, { hasLocated: false, isPlaceTyped: false, page: diaryDrafts.openPage(this.options.userId) })
      void this.load()
    } else if (this.options.editId) this.state.setState({ view: 'diary' })
    this.page.hold()
    const stopWatching = watchPage({
      keep: () => this.keepDraft(),
      hide: () => this.state.getState().view === 'diary' && void this.save(),
      comeBack: () => void this.catchUp(),
    })
    return () => {
      stopWatching()
      clearTimeout(this.statusTimer)
      this.photos.release()
      this.keepDraft()
      this.visit.abort()
      this.run += 1
      // Also when it was still loading: what comes late is added to what the device has.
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
    // An empty page in the place of a written one would be saved over it.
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
    // A mood or a photo alone was no diary yet: the time is that of now.
    const restored = !draft ? saved : isBegun && !diary ? draft.form : restoreUnsaved(saved, draft.form, draft.base)
    // Its jotting may have been deleted since.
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

  /** A page that was left open may be older than what was written on another device: that must not be saved over. */
  private async catchUp(): Promise<void> {
    const { phase, diaryId, saved } = this.state.getState()
    if (phase !== 'ready' || !diaryId || this.running) return
    const diary = await DiariesApi.getById(diaryId).catch(() => undefined)
    const isOutdated = () => !this.isOpen || !!this.running || this.state.getState().saved !== saved
    if (diary && diary.updatedAt !== this.version) await this.takeOver(diary, isOutdated)
  }

  /** Two devices may have the same diary open, side by side: neither comes back to it, and both save. */
  private async takeInNews(diaryId: string, isLocal: boolean): Promise<void> {
    const ask = () => DiariesApi.getById(diaryId).catch(() => undefined)
    const diary = await (isLocal ? findDiary(diaryId) : waitAtMost(NEWS_MS, ask()))
    if (diary && diary.updatedAt !== this.version) await this.takeOver(diary)
  }

  private async takeOver(diary: DiaryEntry, isOutdated = () => false): Promise<void> {
    const stored = readForm(diary, this.options.date)
    const known = this.state.getState()
    const named = await nameSentPhotos(stored, known.form, known.saved)
    if (isOutdated()) return
    this.version = diary.updatedAt
    this.state.setState(({ form, saved }) => ({
      saved: stored,
      form: restoreUnsaved(stored, named(form), named(saved)),
    }))
    this.plan()
  }

  /** Shows the name of stored coordinates. Without a name they stay as they are. */
  private async namePlace(coordinates: string): Promise<void> {
    const run = this.run
    const name = await resolvePlaceName(coordinates)
    if (run === this.run && name && !this.state.getState().form.location.trim())
      this.change({ location: name.slice(0, PLACE_MAX_LENGTH) })
  }

  /** The user has changed something. */
  change = (change: Partial<DiaryForm>): void => {
    this.writtenAt = Date.now()
    this.apply(change)
  }

  private apply(change: Partial<DiaryForm>): void {
    this.state.setState(({ form, saved, diaryId }) => {
      // The page may have been open for hours.
      const isFirstWord = !diaryId && !form.content.trim() && !!change.content?.trim()
      const time = isFirstWord && form.time === saved.time ? formatClockTime(new Date()) : form.time
      return { form: { ...form, time, ...change } }
    })
    this.plan()
  }

  /** Spoken words that were heard after the text had been left. */
  addLateText = (join: (now: string) => string): void => void this.add(({ content }) => ({ content: join(content) }))

  /** What comes late joins the diary as it is by then: its page may have been left, and opened again. */
  private async add(join: (now: DiaryForm) => Partial<DiaryForm>): Promise<void> {
    if (this.state.getState().phase === 'loading') await this.loading
    const take = () => this.apply(join(this.state.getState().form))
    if (this.isOpen) return take()
    if (getCurrentUserId() !== this.options.userId) return
    this.page.hold()
    await this.finish(async () => {
      const { diaryId } = this.state.getState()
      if (diaryId && !this.isOpen) await this.takeInNews(diaryId, true).catch(() => undefined)
      return this.isOpen ? this.add(join) : take()
    })
  }

  /** The page has gone: the device takes what it left. A mood alone is no diary yet, and waits for the day's next page. */
  private async finish(takeMore?: () => Promise<void>): Promise<void> {
    const { page } = this
    const { saved } = this.state.getState()
    await this.organising
    await takeMore?.()
    await this.saveAll()
    this.keepDraft()
    page.release()
    if (this.state.getState().saved !== saved) void this.sendOn()
  }

  /** The sync carries on what the device has taken. Then the diary has the name by which its next page asks for it. */
  private async sendOn(): Promise<void> {
    await SyncEngine.sync()
    this.serverId = await diaryRepository.getServerId(this.state.getState().diaryId)
  }

  /** True once for each visit: the device may look where it is. */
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
    // No change to keep: else the morning's place would stand in the diary that is written in the evening.
    else this.state.setState({ form: { ...form, location }, saved: { ...saved, location } })
  }

  addPhotos = (files: readonly File[]): void => this.photos.add(files)

  setView = (view: DiaryWriterState['view']): void => {
    this.state.setState({ view })
    this.plan()
  }

  /** A photo that is jotted down on this page is one of the diary too. */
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

  /** A jotting was deleted, and its photos with it. */
  forgetNote = (id: string): void => {
    const { notes, form } = this.state.getState()
    this.state.setState({ notes: notes.filter((note) => note.id !== id) })
    const images = form.images.filter(({ noteId }) => noteId !== id)
    if (images.length < form.images.length) this.change({ images })
  }

  /** Keeps a change soon, and saves it when no other has followed for a while. */
  private plan(): void {
    clearTimeout(this.saveTimer)
    clearTimeout(this.draftTimer)
    this.draftTimer = setTimeout(() => this.keepDraft(), DRAFT_DELAY_MS)
    if (!this.hasChanges || !this.isWorthSaving() || this.state.getState().view === 'notes') return
    this.saveTimer = setTimeout(() => void this.save(), SAVE_DELAY_MS)
  }

  /** A new diary begins with its first word. */
  private isWorthSaving(): boolean {
    const { form, diaryId } = this.state.getState()
    return Boolean(form.content.trim() || diaryId)
  }

  private keepDraft(): void {
    clearTimeout(this.draftTimer)
    const { phase, view, form, saved, diaryId } = this.state.getState()
    const kept = withoutPassingUrls({ ...form, images: [...form.images, ...this.photos.kept] })
    // The jottings keep their photos themselves: one that is deleted takes them along.
    const hasOwnChanges = changedFields(withoutJotted(kept), withoutJotted(saved)).length > 0
    if (phase !== 'ready' || (view === 'notes' && !hasOwnChanges)) return
    // Signed out meanwhile: nothing of it stays on the device.
    if (getCurrentUserId() !== this.options.userId) return
    const { page, clientId, sent, writtenAt } = this
    if (!changedFields(kept, saved).length) page.drop()
    else page.keep({ form: kept, base: saved, diaryId, clientId, sent, writtenAt, isJoining: !!this.organising })
  }

  /** One save at a time. True when everything that was written is saved. */
  save = (): Promise<boolean> => {
    this.running ??= this.saveNow().finally(() => {
      this.running = undefined
    })
    return this.running
  }

  /**
   * Saves before the page is left. A silent server does not hold the page: the save goes on behind the next page, and
   * until it is done the draft stays.
   */
  leave = async (): Promise<boolean> => (await waitAtMost(LEAVING_MS, this.saveAll())) ?? true

  /** What was written during a save gets one of its own. */
  saveAll = async (): Promise<boolean> =>
    (await this.save()) || (this.state.getState().saveStatus !== 'error' && (await this.save()))

  private async saveNow(): Promise<boolean> {
    clearTimeout(this.saveTimer)
    const { phase, diaryId } = this.state.getState()
    if (phase !== 'ready' || !this.hasChanges || !this.isWorthSaving()) return true
    // These words go into the diary that the assistant is making: its answer knows nothing of them.
    if (this.organising) return true
    clearTimeout(this.statusTimer)
    this.state.setState({ saveStatus: 'saving' })
    try {
      // What another tab saves meanwhile has to be in it: one reads and writes after the other.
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

  /** Nothing when the user has deleted it after the last word. */
  private async update(diaryId: string): Promise<DiaryEntry | undefined> {
    // What was begun at the server ends there: only the server knows what became of the diary elsewhere.
    const isLocal = !this.isOpen
    try {
      if (this.isUnread) await this.takeOver(await DiariesApi.getById(diaryId))
      else await this.takeInNews(diaryId, isLocal)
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
      // Deleted on another device while it was being written here: the words get a diary of their own.
      return this.create()
    }
  }

  /** Until there is an answer the first version goes out again: the server may have it, and then takes no other. */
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
      if (base !== sent) await this.takeOver(diary)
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
      // What was written meanwhile has waited.
      this.plan()
    })
    return this.organising
  }

  private async organiseNow(): Promise<void> {
    this.state.setState({ isOrganising: true })
    try {
      await this.running
      const diary = await organiseDay(this.options.date, (each) => each.updatedAt === this.version)
      // Signed out meanwhile: nothing of it stays on the device.
      if (getCurrentUserId() !== this.options.userId) return
      void showWrittenDiary(diary)
      this.state.setState(({ form, saved }) => {
        const organised = { ...readForm(diary, this.options.date), date: saved.date, time: saved.time }
        // What was typed or chosen meanwhile stays, and is saved with the next change.
        const next = restoreUnsaved(organised, form, saved)
        return { saved: organised, form: next, diaryId: diary.id, view: 'diary' as const }
      })
    } catch (failure) {
      appLogger.error('[CreateDiary] Failed to summarize', { error: failureText(failure) })
    }
  }
}
