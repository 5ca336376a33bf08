import { toast } from 'sonner'
import { createStore } from 'zustand/vanilla'
import { isNotFound } from '@/core/http/ApiError'
import { isFromDevice } from '@/core/http/localFallback'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { runExclusive } from '@/core/storage/runExclusive'
import { getCurrentUserId } from '@/localdata/currentUser'
import { GoalsApi, type Goal, type KeyResult } from '@/services/GoalsApi'
import { findServerIds, hasLocalId } from '@/services/mergeKeyResults'
import { forgetGoal, refreshGoal, showChangedGoal, showUnsavedGoal } from '../data/goalCaches'
import { progressOf } from '../data/goalNumbers'
import {
  changeKeyResult,
  changesSince,
  contentOf,
  isNewKeyResult,
  keyResultOf,
  NEW_TEXT,
  newKeyResultId,
  mergeResponse,
  withChanges,
  writtenRows,
  type GoalChanges,
  type GoalField,
  type WrittenRow,
} from './goalChanges'
import { KeyResultIds } from './KeyResultIds'
import { goalDrafts, storeAbandonedGoals } from './storeAbandonedGoals'

const SAVE_DELAY_MS = 800
const NOT_SAVED = '保存失败，请重试'

export interface GoalEditorState {
  /** The goal as the server, or the device's database, last returned it. */
  saved?: Goal
  /** The changes that are not saved yet. They are shown in place of the saved values. */
  changes: GoalChanges
  /**
   * The new value of `completed` for each key result that the user has just ticked or unticked, by id. Kept until the
   * server has answered.
   */
  ticks: Readonly<Record<string, boolean>>
  isEditing: boolean
  /** Which text the user is editing. */
  field?: GoalField
  /** Where the user is editing this text: the same goal may be open on its page and in the detail pane. */
  view?: string
  /** When the user paused the goal. Undefined if the goal was already paused when the editor was opened. */
  pausedAt?: Date
  isDeleting: boolean
  /** Whether another device has deleted the goal. */
  isGone?: boolean
}

/** The saved goal with the unsaved changes and ticks. */
export function shownGoal({ saved, changes, ticks, isGone }: GoalEditorState): Goal | undefined {
  if (!saved || isGone) return undefined
  const goal = withChanges(saved, changes)
  const ids = Object.keys(ticks)
  if (!ids.length) return goal
  const keyResults = goal.keyResults.map((each) => ({ ...each, completed: ticks[each.id] ?? each.completed }))
  return { ...goal, keyResults, progress: progressOf(keyResults) }
}

/**
 * All changes that would be lost if the page were closed now. This includes ticks, because they are sent one after
 * another and may still be waiting.
 */
function unsavedChanges(state: GoalEditorState): GoalChanges {
  const { saved, changes, ticks } = state
  const goal = shownGoal(state)
  if (!goal || !Object.keys(ticks).length) return changes
  return { ...changes, keyResults: { before: saved!.keyResults, after: goal.keyResults } }
}

/** The editors of goals that are open, or closed but still being saved. */
const editors = new Map<string, GoalEditor>()

/**
 * Returns the goal's editor. The goal's page and the detail pane share it. If the user opens the goal again while it is
 * being saved, the same editor continues, because the server may still return the old text.
 */
export function goalEditor(id: string): GoalEditor {
  const editor = editors.get(id) ?? new GoalEditor(id)
  // Stored at once. The page and the detail pane may both render before one of them calls `open`, and would otherwise
  // get two different editors.
  editors.set(id, editor)
  return editor
}

/** Resolves when all open requests of all editors have been answered. */
export const waitForGoalSaves = () => Promise.all([...editors.values()].map((editor) => editor.answered()))

/** Keeps the user's changes to one goal and saves them to the server. */
export class GoalEditor {
  readonly store = createStore<GoalEditorState>(() => ({ changes: {}, ticks: {}, isEditing: false, isDeleting: false }))
  private readonly userId = getCurrentUserId()
  private readonly page = goalDrafts.openPage()
  private views = 0
  private timer: ReturnType<typeof setTimeout> | undefined
  private saving: Promise<void> | undefined
  /**
   * The request for the user's latest tick. Ticks are sent one after another, so once it is answered, the earlier ones
   * are too.
   */
  private ticking: Promise<unknown> | undefined
  private isSaveDue = false
  private isActing = false
  /**
   * The user has deleted the goal here, or is deleting it. Open requests are then refused by the server, which must not
   * be shown as an error.
   */
  private isDeleted = false
  private readonly keyResultIds = new KeyResultIds()
  /** New key results are being saved, so their ids are not known yet. */
  private areIdsPending = false

  /** `id` is the one with which the page was opened. A goal created offline gets another one when it is synced. */
  constructor(private readonly id: string) {}

  /**
   * Called when a view of the goal is opened. From then on, all unsaved changes are also stored on the device. Returns
   * the function that closes the view.
   */
  open = (view?: string): (() => void) => {
    editors.set(this.id, this)
    this.views += 1
    this.page.hold()
    // Saves what the user has changed on pages that were closed before they could save it.
    void storeAbandonedGoals()
    const stopKeeping = this.store.subscribe((state, before) => {
      if (state.changes === before.changes && state.ticks === before.ticks) return
      const changes = unsavedChanges(state)
      if (Object.keys(changes).length) this.page.keep({ id: this.id, changes })
      else this.page.drop()
    })
    return () => {
      this.views -= 1
      if (this.store.getState().view === view) this.store.setState({ field: undefined })
      if (this.views) this.flush()
      else this.stopEditing()
      void this.answered().then(() => {
        stopKeeping()
        this.page.release()
        if (!this.views && editors.get(this.id) === this) editors.delete(this.id)
        return storeAbandonedGoals()
      })
    }
  }

  answered = () => Promise.allSettled([this.saving, this.ticking])

  private get goal(): Goal | undefined {
    return shownGoal(this.store.getState())
  }

  /**
   * Shows a goal that was loaded. A goal from the device's database has no team and no progress, so the known ones are
   * kept.
   */
  receive = (goal: Goal): void => {
    // New key results are just being saved, and the loaded goal may already contain them. Until their new ids are
    // known, they would be shown twice.
    if (this.areIdsPending) return
    const { saved, changes, field, isGone } = this.store.getState()
    // The goal was deleted while its page was open, and has been restored from the trash.
    if (isGone) editors.set(this.id, this)
    const newIds = findServerIds(saved?.keyResults ?? [], goal.keyResults)
    this.keyResultIds.add(newIds)
    this.store.setState({
      saved: saved && isFromDevice(goal) ? mergeResponse(saved, goal) : goal,
      isGone: false,
      ...(newIds.size && this.keyResultIds.applyTo(changes, field)),
    })
  }

  /**
   * A React key that stays the same when a key result gets its id from the server. Otherwise its row would be replaced,
   * and a press on it would be lost.
   */
  rowKeyOf = (id: string): string => this.keyResultIds.firstIdOf(id)

  reload = async (): Promise<void> => {
    try {
      this.receive(await refreshGoal(this.id))
    } catch (failure) {
      this.leaveIfGone(failure)
      appLogger.warnUnlessTransient('[Goals] Failed to reload goal', failure)
    }
  }

  /** If `failure` says that the goal no longer exists, it is hidden and its cached copy is removed. */
  leaveIfGone = (failure: unknown): void => {
    if (this.store.getState().isGone || !isNotFound(failure)) return
    this.store.setState({ isGone: true })
    void this.forget()
  }

  /** Removes the editor and the cached goal. If the goal is restored from the trash, it starts with a new editor. */
  private forget(): Promise<void> {
    editors.delete(this.id)
    return forgetGoal(this.id, this.store.getState().saved?.id ?? this.id)
  }

  // Editing the texts

  toggleEditing = (): void => {
    if (this.store.getState().isEditing) this.stopEditing()
    else this.store.setState({ isEditing: true, field: undefined })
  }

  private stopEditing(): void {
    this.store.setState({ isEditing: false, field: undefined })
    this.dropUntouched()
    this.flush()
  }

  /**
   * Removes new key results to which the user has given no text. Some may have been saved already, together with
   * another change.
   */
  private dropUntouched(): void {
    const isUntouched = ({ id, text }: KeyResult) =>
      text === NEW_TEXT && isNewKeyResult({ id: this.keyResultIds.firstIdOf(id) })
    // If nothing is removed, the list must not count as changed.
    if (!this.goal?.keyResults.some(isUntouched)) return
    this.editKeyResults((all) => all.filter((each) => !isUntouched(each)))
    this.saveSoon()
  }

  openField = (field: GoalField, view?: string): void => this.store.setState({ field, view })

  /** Stores the text on the device at once, and sends it to the server when the user stops typing. */
  type = (field: GoalField, text: string): void => {
    this.change(field, text)
    this.saveSoon()
  }

  /**
   * Stores the text on the device while an input method composes it. The server doesn't get it yet, because it may
   * contain unfinished pinyin.
   */
  compose = (field: GoalField, text: string): void => {
    this.change(field, text)
    clearTimeout(this.timer)
    this.isSaveDue = false
  }

  /** Saves at once, for a value that is complete when it is chosen, such as a date. */
  choose = (field: GoalField, text: string): Promise<void> => {
    this.change(field, text)
    return this.save()
  }

  leaveField = (field: GoalField, view?: string): void => {
    const state = this.store.getState()
    if (state.field === this.keyResultIds.fieldOf(field) && state.view === view)
      this.store.setState({ field: undefined })
    void this.save()
  }

  /** Saves without waiting for the user to stop typing, for example because the app may be closed. */
  flush = (): void => {
    if (this.timer !== undefined) void this.save()
  }

  private change(field: GoalField, text: string): void {
    const id = keyResultOf(this.keyResultIds.fieldOf(field))
    if (id !== undefined) this.editKeyResults((all) => changeKeyResult(all, id, { text }))
    else this.store.setState(({ changes }) => ({ changes: { ...changes, [field]: text } }))
  }

  private saveSoon(): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => void this.save(), SAVE_DELAY_MS)
  }

  /** Saves run one after another, so that an older text can't arrive last. */
  private save = (): Promise<void> => {
    clearTimeout(this.timer)
    this.timer = undefined
    this.isSaveDue = true
    this.saving ??= this.saveAll().finally(() => (this.saving = undefined))
    const { goal } = this
    // An empty title isn't saved.
    if (goal?.title.trim() && Object.keys(this.store.getState().changes).length) showUnsavedGoal(goal, this.saving)
    return this.saving
  }

  private async saveAll(): Promise<void> {
    while (this.isSaveDue) {
      this.isSaveDue = false
      await this.saveOnce()
    }
  }

  private async saveOnce(): Promise<void> {
    if (this.isDeleted || !Object.keys(this.store.getState().changes).length) return
    await this.inTurn(() => this.sendChanges())
  }

  /**
   * Runs one save or tick of this goal at a time, in all tabs. Otherwise a save that sends the whole list of key
   * results would undo a tick or a text that another tab saves at the same time.
   */
  private inTurn = <T>(work: () => Promise<T>): Promise<T> => runExclusive(`goal-edits:${this.id}`, work)

  private async sendChanges(asList = false): Promise<void> {
    const rows = asList ? undefined : writtenRows(this.store.getState().changes)
    try {
      // If the key results have to be sent as one list, the goal is loaded first. Otherwise the list would undo what
      // another device has changed.
      if (!rows) this.receive(await GoalsApi.getById(this.id))
    } catch (failure) {
      return this.report('实时保存失败', failure, NOT_SAVED)
    }
    const { goal } = this
    const { changes: sent, field } = this.store.getState()
    if (!goal || !Object.keys(sent).length) return
    // An empty title isn't saved, because the user couldn't find the goal again. The old title stays until there is a
    // new one.
    if (!goal.title.trim()) {
      if (field === 'title') return
      this.store.setState({ changes: changesSince(sent, { title: goal.title }) })
      this.isSaveDue = true
      return
    }
    try {
      const answer = await (rows ? this.sendFields(rows, sent) : this.sendList(goal, sent))
      this.applyResponse(answer, ({ saved, changes, field: open }) => {
        const left = changesSince(changes, sent)
        const rowsWith = (each: GoalChanges) => withChanges(saved!, each).keyResults
        if (left.keyResults) left.keyResults = { before: rowsWith(sent), after: rowsWith(changes) }
        return this.keyResultIds.applyTo(left, open)
      })
    } catch (failure) {
      // The save fails if another device has removed the key result. Saving the whole list creates it again.
      if (rows?.length) return this.sendChanges(true)
      await this.report('实时保存失败', failure, NOT_SAVED)
    }
  }

  /**
   * Saves each key result with its own request. Sending the whole list would undo a tick that another device saves at
   * the same time.
   */
  private async sendFields(rows: readonly WrittenRow[], changes: GoalChanges = {}): Promise<Goal> {
    const { keyResults: _, ...texts } = changes
    const answers: KeyResult[] = []
    for (const { id, ...change } of rows) answers.push(await GoalsApi.updateKeyResult(this.id, id, change))
    if (Object.keys(texts).length) return GoalsApi.update(this.id, texts)
    const saved = this.store.getState().saved!
    const keyResults = saved.keyResults.map((each) => answers.find(({ id }) => id === each.id) ?? each)
    return { ...saved, keyResults, progress: progressOf(keyResults) }
  }

  private async sendList(goal: Goal, changes: GoalChanges): Promise<Goal> {
    const seen = this.store.getState().saved?.keyResults
    this.areIdsPending = goal.keyResults.some(isNewKeyResult)
    try {
      const answer = await GoalsApi.update(this.id, contentOf(goal, changes), { seen })
      this.keyResultIds.addFromResponse(goal, answer)
      return answer
    } finally {
      this.areIdsPending = false
    }
  }

  // Key results

  toggleKeyResult = async (id: string): Promise<void> => {
    const known = this.goal?.keyResults.find((each) => each.id === id)
    const { isEditing, ticks } = this.store.getState()
    if (!known || isEditing || id in ticks) return
    const completed = !known.completed
    if (isNewKeyResult(known) || hasLocalId(known)) {
      // The key result has no id from the server yet, so it can't be saved alone. Its tick is saved with the whole
      // list.
      this.editKeyResults((all) => changeKeyResult(all, id, { completed }))
      return this.save()
    }
    this.store.setState({ ticks: { ...ticks, [id]: completed } })
    try {
      const sending = this.inTurn(() => this.sendFields([{ id, completed }]))
      this.ticking = sending
      const answer = await sending
      this.applyResponse(answer, () => ({ ticks: this.ticksWithout(id) }))
    } catch (failure) {
      this.store.setState({ ticks: this.ticksWithout(id) })
      const notice = isNotFound(failure) ? '关键成果已在别处变更，正在为你刷新' : '勾选失败，请稍后重试'
      await this.report('Failed to update key result', failure, notice)
    }
  }

  private ticksWithout(id: string): GoalEditorState['ticks'] {
    const { [id]: _, ...others } = this.store.getState().ticks
    return others
  }

  private editKeyResults(change: (keyResults: KeyResult[]) => KeyResult[]): void {
    const { saved, changes: earlier } = this.store.getState()
    if (!saved) return
    const before = saved.keyResults
    // Doesn't use `this.goal`, which contains ticks that are still being sent. The list would save them even if their
    // own requests fail.
    const after = change(withChanges(saved, earlier).keyResults)
    const isUndone = !this.saving && after.length === before.length && after.every((each, at) => each === before[at])
    this.store.setState(({ changes }) => {
      const { keyResults: _, ...texts } = changes
      return { changes: isUndone ? texts : { ...texts, keyResults: { before, after } } }
    })
  }

  /** Adds a key result. It is saved with the next change. */
  addKeyResult = (): void =>
    this.editKeyResults((all) => [
      ...all,
      { id: newKeyResultId(), text: NEW_TEXT, completed: false, order: all.length },
    ])

  deleteKeyResult = (id: string): void => {
    this.editKeyResults((all) => (all.length > 1 ? all.filter((each) => each.id !== id) : all))
    this.saveSoon()
  }

  moveKeyResult = (order: (keyResults: KeyResult[]) => KeyResult[]): void => {
    this.editKeyResults(order)
    this.saveSoon()
  }

  // Completing, pausing and deleting the goal

  complete = () => this.act('complete', () => GoalsApi.complete(this.id), { isEditing: false })
  uncomplete = () => this.act('uncomplete', () => GoalsApi.uncomplete(this.id))
  pause = () => this.act('pause', () => GoalsApi.pause(this.id), { isEditing: false, pausedAt: new Date() })
  resume = () => this.act('resume', () => GoalsApi.resume(this.id), { pausedAt: undefined })

  private async act(name: string, send: () => Promise<Goal>, change: Partial<GoalEditorState> = {}): Promise<void> {
    if (this.isActing) return
    this.isActing = true
    try {
      this.dropUntouched()
      // Unsaved text is saved first. Otherwise the response to that save could arrive last, and a goal that was just
      // completed would be shown as not completed.
      await this.save()
      this.applyResponse(await send(), () => change)
    } catch (failure) {
      await this.report(`Failed to ${name} goal`, failure, '操作失败，请稍后重试')
    } finally {
      this.isActing = false
    }
  }

  /** Moves the goal to the trash. Returns false if that failed. */
  delete = async (): Promise<boolean> => {
    this.store.setState({ isDeleting: true })
    try {
      this.isDeleted = true
      await GoalsApi.delete(this.id)
      await this.forget()
      return true
    } catch (failure) {
      this.isDeleted = false
      void this.save()
      await this.report('Failed to delete goal', failure, '删除失败，请稍后重试')
      return false
    } finally {
      this.store.setState({ isDeleting: false })
    }
  }

  private applyResponse(answer: Goal, change: (state: GoalEditorState) => Partial<GoalEditorState>): void {
    this.store.setState((state) => ({
      saved: state.saved ? mergeResponse(state.saved, answer) : answer,
      ...change(state),
    }))
    // After a sign-out, nothing of the goal may be written to this device any more.
    const isShown = !this.isDeleted && getCurrentUserId() === this.userId
    if (isShown) void showChangedGoal(this.id, this.store.getState().saved!)
  }

  private async report(log: string, failure: unknown, notice: string): Promise<void> {
    if (this.isDeleted) return
    appLogger.error(`[Goals] ${log}`, { error: failureText(failure) })
    toast.error(notice)
    if (isNotFound(failure)) await this.reload()
  }
}
