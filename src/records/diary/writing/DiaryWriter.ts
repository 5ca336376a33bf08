import { createStore } from 'zustand/vanilla'
import { AppActivityStore } from '@/core/activity/AppActivityStore'
import { ApiError } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { waitAtMost } from '@/core/link/waitAtMost'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { formatClockTime } from '@/core/text/dateTexts'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { NotesApi } from '@/services/NotesApi'
import { resolvePlaceName } from '../cards/usePlaceName'
import type { Jotting } from '../jottings/list/jotting'
import { showWrittenDiary, withPhotoSizes } from '../list/diaryCaches'
import { sanitizeLocationText } from '../places/placeTexts'
import {
  dropDiaryDraft,
  keepDiaryDraft,
  keepDiaryDraftAtOnce,
  readDiaryDraft,
  type DiaryDraft,
  type DiaryDraftScope,
} from './diaryDrafts'
import { changedFields, emptyForm, patchOf, photoIds, readForm, restoreUnsaved, type DiaryForm } from './diaryForm'
import { PLACE_MAX_LENGTH } from './facts/DiaryPlaceField'
import { loadDiary, loadDiaryDay, type DiaryDay } from './loadDiaryDay'
import { uploadDiaryImage } from './photos/uploadDiaryImage'

const SAVE_DELAY_MS = 3_000
const DRAFT_DELAY_MS = 300
const SAVED_SHOWN_MS = 2_000
const NEWS_MS = 5_000
const LEAVING_MS = 4_000

export interface DiaryWriterState {
  phase: 'loading' | 'ready' | 'failed'
  form: DiaryForm
  /** The form as it was last loaded or saved. */
  saved: DiaryForm
  /** Empty while the diary has never been saved. */
  diaryId: string
  view: 'diary' | 'notes'
  saveStatus: 'idle' | 'saving' | 'saved' | 'error'
  /** From a failed save until one that works. */
  hasSyncError: boolean
  isOrganising: boolean
  /** Photos on their way. */
  uploading: number
  /** The day's jottings as they were when the page opened. */
  notes: Jotting[]
}

interface DiaryWriterOptions {
  userId: string
  /** YYYY-MM-DD: the day of a new diary. */
  date: string
  /** The diary to edit. */
  editId?: string
  view: DiaryWriterState['view']
  /** The jottings were asked for, so they are shown even if there are none yet. */
  startsWithNotes?: boolean
}

/** One diary while it is being written: loads it, keeps every change on the device, and saves when the hand rests. */
export class DiaryWriter {
  readonly state
  private readonly scope: DiaryDraftScope
  private clientId = generateUuid()
  /** The diary that is to be changed could not be read yet, so nothing is known to compare with. */
  private isUnread = false
  /** Tells the diary that is known here from one that was changed elsewhere since. */
  private version: string | undefined
  private running: Promise<boolean> | undefined
  private photoQueue: Promise<void> = Promise.resolve()
  private isClosed = false
  /** Jottings whose photos were taken in. */
  private readonly followed = new Set<string>()
  private hasLocated = false
  /** What is typed, or emptied, is the user's word. */
  private isPlaceTyped = false
  private run = 0
  private saveTimer: ReturnType<typeof setTimeout> | undefined
  private draftTimer: ReturnType<typeof setTimeout> | undefined
  private statusTimer: ReturnType<typeof setTimeout> | undefined

  constructor(private readonly options: DiaryWriterOptions) {
    const { userId, date, editId, view } = options
    this.scope = { userId, entry: editId ? `edit:${editId}` : date }
    const form = emptyForm(date, formatClockTime(new Date()))
    this.state = createStore<DiaryWriterState>()(() => ({
      phase: 'loading',
      form,
      saved: form,
      diaryId: editId ?? '',
      view: editId ? 'diary' : view,
      saveStatus: 'idle',
      hasSyncError: false,
      isOrganising: false,
      uploading: 0,
      notes: [],
    }))
  }

  get hasChanges(): boolean {
    const { form, saved } = this.state.getState()
    return changedFields(form, saved).length > 0
  }

  /** Loads the diary and what had not been saved of it. Gives back how to leave it. */
  open = (): (() => void) => {
    this.isClosed = false
    void this.load()
    const keepNow = () => this.keepDraft({ isClosing: true })
    const keepWhenHidden = () => document.hidden && keepNow()
    const comeBack = () => AppActivityStore.getSnapshot().foreground && void this.catchUp()
    window.addEventListener('pagehide', keepNow)
    window.addEventListener('focus', comeBack)
    document.addEventListener('visibilitychange', keepWhenHidden)
    const leaveActivity = AppActivityStore.subscribe(comeBack)
    return () => {
      leaveActivity()
      window.removeEventListener('focus', comeBack)
      window.removeEventListener('pagehide', keepNow)
      document.removeEventListener('visibilitychange', keepWhenHidden)
      this.keepDraft()
      clearTimeout(this.saveTimer)
      clearTimeout(this.statusTimer)
      this.isClosed = true
      this.run += 1
    }
  }

  load = async (): Promise<void> => {
    const run = ++this.run
    this.state.setState({ phase: 'loading' })
    const draft = readDiaryDraft(this.scope)
    let day: DiaryDay = { notes: [] }
    let hasFailed = false
    try {
      const { editId, date } = this.options
      day = editId ? { notes: [], diary: await loadDiary(editId) } : await loadDiaryDay(date)
    } catch (failure) {
      appLogger.error('[CreateDiary] Failed to load data', { error: failureText(failure) })
      hasFailed = true
    }
    const kept = await draft
    if (run !== this.run) return
    this.isUnread = hasFailed && !!this.options.editId
    // An empty page in the place of a written one would be saved over it.
    if (this.isUnread && !kept) this.state.setState({ phase: 'failed' })
    else this.show(day, kept)
  }

  private show({ notes, diary, photos = [] }: DiaryDay, draft: DiaryDraft | undefined): void {
    const { view, saved: empty, diaryId } = this.state.getState()
    const blank = { ...empty, images: photos }
    const saved = diary ? readForm(diary, this.options.date) : this.isUnread && draft ? draft.base : blank
    const form = !draft ? saved : diary ? restoreUnsaved(saved, draft.form, draft.base) : draft.form
    if (draft) this.clientId = draft.clientId
    const hasNotes = notes.length > 0 || this.options.startsWithNotes
    this.version = diary?.updatedAt
    this.state.setState({
      phase: 'ready',
      notes,
      saved,
      form,
      diaryId: diary?.id ?? (draft?.diaryId || diaryId),
      // A place that was found by itself is no reason to lead away from the jottings.
      view: draft?.form.content.trim() || !hasNotes ? 'diary' : view,
    })
    this.plan()
    if (diary?.location?.trim() && !saved.location) void this.namePlace(diary.location)
  }

  /** A page that was left open may be older than what was written on another device: that must not be saved over. */
  private async catchUp(): Promise<void> {
    const { phase, diaryId, saved } = this.state.getState()
    if (phase !== 'ready' || !diaryId || this.running) return
    const diary = await DiariesApi.getById(diaryId).catch(() => undefined)
    const isOutdated = this.isClosed || this.running || this.state.getState().saved !== saved
    if (diary && !isOutdated && diary.updatedAt !== this.version) this.takeOver(diary)
  }

  /** Two devices may have the same diary open, side by side: neither comes back to it, and both save. */
  private async takeInNews(diaryId: string): Promise<void> {
    const asked = DiariesApi.getById(diaryId).catch(() => undefined)
    const diary = await waitAtMost(NEWS_MS, asked)
    if (diary && diary.updatedAt !== this.version) this.takeOver(diary)
  }

  private takeOver(diary: DiaryEntry): void {
    const stored = readForm(diary, this.options.date)
    this.version = diary.updatedAt
    this.state.setState(({ form, saved }) => ({ saved: stored, form: restoreUnsaved(stored, form, saved) }))
    this.plan()
  }

  /** Shows the name of stored coordinates. Where nobody knows one, they stay as they are. */
  private async namePlace(coordinates: string): Promise<void> {
    const run = this.run
    const name = await resolvePlaceName(coordinates)
    if (run === this.run && name && !this.state.getState().form.location.trim())
      this.change({ location: name.slice(0, PLACE_MAX_LENGTH) })
  }

  /** The user has changed something. */
  change = (change: Partial<DiaryForm>): void => {
    this.state.setState(({ form }) => ({ form: { ...form, ...change } }))
    this.plan()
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
    if (!this.isPlaceTyped && !this.state.getState().form.location.trim()) this.change({ location })
  }

  /** One after another, in the order in which they were chosen. */
  addPhotos = (files: readonly File[]): void => {
    const count = (change: number) => this.state.setState(({ uploading }) => ({ uploading: uploading + change }))
    count(files.length)
    for (const file of files)
      this.photoQueue = this.photoQueue.then(async () => {
        const photo = await uploadDiaryImage(file)
        count(-1)
        if (photo) this.change({ images: [...this.state.getState().form.images, photo] })
      })
  }

  setView = (view: DiaryWriterState['view']): void => {
    this.state.setState({ view })
    this.plan()
  }

  /** A photo that is jotted down on this page is one of the diary too. */
  followNotes = (notes: readonly Jotting[]): void => {
    const { form, notes: earlier } = this.state.getState()
    earlier.forEach(({ id }) => this.followed.add(id))
    const isNew = ({ id, type, sending, error }: Jotting) =>
      type === 'image' && !sending && !error && !this.followed.has(id)
    const added = notes.filter(isNew).flatMap(({ id, imageFileIds = [], imageUrls = [], imageUrl = '' }) => {
      this.followed.add(id)
      return imageFileIds.map((photo, at) => ({ id: photo, url: imageUrls[at] ?? imageUrl, noteId: id }))
    })
    if (added.length) this.change({ images: [...form.images, ...added] })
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
    // A photo that arrives after the page has gone still belongs to its diary.
    if (this.isClosed) void this.save()
    else this.saveTimer = setTimeout(() => void this.save(), SAVE_DELAY_MS)
  }

  /** A new diary begins with its first word. */
  private isWorthSaving(): boolean {
    const { form, diaryId } = this.state.getState()
    return Boolean(form.content.trim() || diaryId)
  }

  private keepDraft({ isClosing = false } = {}): void {
    clearTimeout(this.draftTimer)
    const { phase, view, form, saved, diaryId } = this.state.getState()
    if (phase !== 'ready' || view === 'notes') return
    const draft = { form, base: saved, diaryId, clientId: this.clientId }
    if (!this.hasChanges) void dropDiaryDraft(this.scope)
    else if (isClosing) keepDiaryDraftAtOnce(this.scope, draft)
    else void keepDiaryDraft(this.scope, draft)
  }

  /** One save at a time. True when everything that was written is saved. */
  save = (): Promise<boolean> => {
    this.running ??= this.saveNow().finally(() => {
      this.running = undefined
    })
    return this.running
  }

  /**
   * Saves before the page is left. A server that says nothing holds nobody up: the save goes on behind the next page, and
   * until it is done the draft stays.
   */
  leave = async (): Promise<boolean> => (await waitAtMost(LEAVING_MS, this.saveAll())) ?? true

  /** What was written during a save gets one of its own. */
  private saveAll = async (): Promise<boolean> =>
    (await this.save()) || (this.state.getState().saveStatus !== 'error' && (await this.save()))

  private async saveNow(): Promise<boolean> {
    clearTimeout(this.saveTimer)
    if (this.state.getState().phase !== 'ready' || !this.hasChanges || !this.isWorthSaving()) return true
    clearTimeout(this.statusTimer)
    this.state.setState({ saveStatus: 'saving' })
    const { diaryId } = this.state.getState()
    try {
      if (this.isUnread) this.takeOver(await DiariesApi.getById(this.options.editId!))
      else if (diaryId) await this.takeInNews(diaryId)
      this.isUnread = false
      const { form } = this.state.getState()
      const diary = await this.send(form)
      this.version = diary.updatedAt
      this.state.setState({ saved: form, diaryId: diary.id, saveStatus: 'saved', hasSyncError: false })
      this.statusTimer = setTimeout(() => this.state.setState({ saveStatus: 'idle' }), SAVED_SHOWN_MS)
      void showWrittenDiary(withPhotoSizes(diary, form.images))
      // Also when the page has gone: an old draft would come back over this diary.
      this.keepDraft()
      return !this.hasChanges
    } catch (failure) {
      appLogger.error('[CreateDiary] Failed to save diary', { error: failureText(failure) })
      this.state.setState({ saveStatus: 'error', hasSyncError: true })
      return false
    }
  }

  private async send(form: DiaryForm): Promise<DiaryEntry> {
    const { diaryId, saved } = this.state.getState()
    if (!diaryId) return this.create(form)
    try {
      return await DiariesApi.update(diaryId, patchOf(form, saved))
    } catch (failure) {
      const isGone = failure instanceof ApiError && failure.status === 404 && networkStatusMonitor.canRequest()
      if (!isGone) throw failure
      // Deleted on another device while it was being written here: the words get a diary of their own.
      this.clientId = generateUuid()
      return this.create(form)
    }
  }

  private async create(form: DiaryForm): Promise<DiaryEntry> {
    const { content, mood, date, time } = form
    const diary = await DiariesApi.create({
      clientId: this.clientId,
      content,
      mood,
      location: sanitizeLocationText(form.location),
      tags: form.tags,
      imageIds: photoIds(form),
      date: date || this.options.date,
      time: time.trim() || formatClockTime(new Date()),
    })
    // The server may have known an earlier version by this client id.
    const patch = patchOf({ ...form, time: time.trim() || diary.time || '' }, readForm(diary, date))
    return Object.keys(patch).length ? DiariesApi.update(diary.id, patch) : diary
  }

  /** Lets the assistant write the day's diary from its jottings. */
  organise = async (): Promise<void> => {
    if (this.state.getState().isOrganising) return
    this.state.setState({ isOrganising: true })
    const run = this.run
    try {
      const diary = await NotesApi.summarize<DiaryEntry>(this.options.date)
      if (run !== this.run) return
      void showWrittenDiary(diary)
      this.state.setState(({ form, saved }) => {
        const organised = { ...readForm(diary, this.options.date), date: saved.date, time: saved.time }
        // What was typed or chosen meanwhile stays, and is saved with the next change.
        const next = restoreUnsaved(organised, form, saved)
        return { saved: organised, form: next, diaryId: diary.id, view: 'diary' as const }
      })
      this.plan()
    } catch (failure) {
      appLogger.error('[CreateDiary] Failed to summarize', { error: failureText(failure) })
    } finally {
      this.state.setState({ isOrganising: false })
    }
  }
}
