import { toast } from 'sonner'
import { createStore } from 'zustand/vanilla'
import { isNotFound } from '@/core/http/ApiError'
import { isFromDevice } from '@/core/http/localFallback'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { runExclusive } from '@/core/storage/runExclusive'
import { getCurrentUserId } from '@/localdata/currentUser'
import { GoalsApi, type Goal, type KeyResult } from '@/services/GoalsApi'
import { findNames, isMadeHere } from '@/services/mergeKeyResults'
import { forgetGoal, refreshGoal, showChangedGoal } from '../data/goalCaches'
import { progressOf } from '../data/goalNumbers'
import {
  changeKeyResult,
  changesSince,
  contentOf,
  isNewKeyResult,
  keyResultOf,
  NEW_TEXT,
  newKeyResultId,
  takeAnswer,
  withChanges,
  writtenRows,
  type GoalChanges,
  type GoalField,
  type WrittenRow,
} from './goalChanges'
import { KeyResultNames } from './KeyResultNames'
import { goalDrafts, storeLeftGoals } from './storeLeftGoals'

const SAVE_DELAY_MS = 800
const NOT_SAVED = '保存失败，请重试'

export interface GoalEditorState {
  /** As the server, or this device, last knew it. */
  saved?: Goal
  /** What was written here since; it stands over the saved goal until it is saved too. */
  changes: GoalChanges
  /** Key results whose tick is on its way, with what they will be. */
  ticks: Readonly<Record<string, boolean>>
  isEditing: boolean
  /** The text that stands in a field now. */
  field?: GoalField
  /** Where the field stands: page and pane may show the same goal. */
  view?: string
  /** Since when the goal rests, when it was stopped here. */
  pausedAt?: Date
  isDeleting: boolean
  /** Another device has deleted it. */
  isGone?: boolean
}

/** The goal as the screen shows it. */
export function shownGoal({ saved, changes, ticks, isGone }: GoalEditorState): Goal | undefined {
  if (!saved || isGone) return undefined
  const goal = withChanges(saved, changes)
  const ids = Object.keys(ticks)
  if (!ids.length) return goal
  const keyResults = goal.keyResults.map((each) => ({ ...each, completed: ticks[each.id] ?? each.completed }))
  return { ...goal, keyResults, progress: progressOf(keyResults) }
}

/** What would be lost with the page: also ticks, which wait for each other. */
function unsavedChanges(state: GoalEditorState): GoalChanges {
  const { saved, changes, ticks } = state
  const goal = shownGoal(state)
  if (!goal || !Object.keys(ticks).length) return changes
  return { ...changes, keyResults: { before: saved!.keyResults, after: goal.keyResults } }
}

/** Goals that are open, or left and still being saved: over a slow link the server answers with the older words. */
const editors = new Map<string, GoalEditor>()

/** The same one for page and pane, and for whoever comes back before the save is over. */
export function goalEditor(id: string): GoalEditor {
  const editor = editors.get(id) ?? new GoalEditor(id)
  // Both may be drawn before either of them opens it.
  editors.set(id, editor)
  return editor
}

/** Ends when all that is on its way has been answered. */
export const goalsSaved = () => Promise.all([...editors.values()].map((editor) => editor.answered()))

/** One goal while its page is open: what is written, ticked and decided there, and how that reaches the server. */
export class GoalEditor {
  readonly store = createStore<GoalEditorState>(() => ({ changes: {}, ticks: {}, isEditing: false, isDeleting: false }))
  private readonly userId = getCurrentUserId()
  private readonly page = goalDrafts.openPage()
  private views = 0
  private timer: ReturnType<typeof setTimeout> | undefined
  private saving: Promise<void> | undefined
  /** The last tick: those before it have been answered when it is. */
  private ticking: Promise<unknown> | undefined
  private isSaveDue = false
  private isActing = false
  /** The user has deleted it here, or is about to: what was still on its way is refused, and no failure. */
  private isDeleted = false
  private readonly names = new KeyResultNames()
  /** New key results are on their way. */
  private isNaming = false

  /** `id` is the one that the page was opened by; a goal made without a link has another once it was sent. */
  constructor(private readonly id: string) {}

  /** Keeps every letter on the device until it is saved. Gives back how to leave the goal. */
  open = (view?: string): (() => void) => {
    editors.set(this.id, this)
    this.views += 1
    this.page.hold()
    // A page that was closed a moment ago may have left something for this very goal.
    void storeLeftGoals()
    const stopKeeping = this.store.subscribe((state, before) => {
      if (state.changes === before.changes && state.ticks === before.ticks) return
      const changes = unsavedChanges(state)
      if (Object.keys(changes).length) this.page.keep({ id: this.id, changes })
      else this.page.drop()
    })
    return () => {
      this.views -= 1
      if (!this.views) this.store.setState({ isEditing: false })
      if (this.store.getState().view === view) this.store.setState({ field: undefined })
      this.hurry()
      void this.answered().then(() => {
        stopKeeping()
        this.page.release()
        if (!this.views && editors.get(this.id) === this) editors.delete(this.id)
        return storeLeftGoals()
      })
    }
  }

  answered = () => Promise.allSettled([this.saving, this.ticking])

  private get goal(): Goal | undefined {
    return shownGoal(this.store.getState())
  }

  /** The device's own copy knows neither the team nor the progress. */
  receive = (goal: Goal): void => {
    // It may list the new key results already, under names that only the answer to their save tells.
    if (this.isNaming) return
    const { saved, changes, field } = this.store.getState()
    const names = findNames(saved?.keyResults ?? [], goal.keyResults)
    this.names.learn(names)
    this.store.setState({
      saved: saved && isFromDevice(goal) ? takeAnswer(saved, goal) : goal,
      ...(names.size && this.names.applyTo(changes, field)),
    })
  }

  /** Stays when a key result gets its name: a press on its row would else be lost with the row. */
  rowKeyOf = (id: string): string => this.names.firstOf(id)

  reload = async (): Promise<void> => {
    try {
      this.receive(await refreshGoal(this.id))
    } catch (failure) {
      this.leaveIfGone(failure)
      appLogger.warnUnlessTransient('[Goals] Failed to reload goal', failure)
    }
  }

  /** Its copy on this device would go on looking like a goal. */
  leaveIfGone = (failure: unknown): void => {
    if (this.store.getState().isGone || !isNotFound(failure)) return
    this.store.setState({ isGone: true })
    void this.forget()
  }

  /** Whoever brings it back from the trash begins anew. */
  private forget(): Promise<void> {
    editors.delete(this.id)
    return forgetGoal(this.id, this.store.getState().saved?.id ?? this.id)
  }

  // Writing

  toggleEditing = (): void => {
    const { isEditing } = this.store.getState()
    this.store.setState({ isEditing: !isEditing, field: undefined })
    if (!isEditing) return
    this.dropUntouched()
    this.hurry()
  }

  /** A key result that was only added, and never given words, is not worth a save. */
  private dropUntouched(): void {
    const { saved } = this.store.getState()
    const isUntouched = (each: KeyResult) => each.text === NEW_TEXT && !saved?.keyResults.includes(each)
    // While a save runs, a list that is arranged anew would count as unsaved, although nothing in it has changed.
    if (this.goal?.keyResults.some(isUntouched)) this.arrange((all) => all.filter((each) => !isUntouched(each)))
  }

  openField = (field: GoalField, view?: string): void => this.store.setState({ field, view })

  /** Every letter stands in the changes at once; they are sent when the hand rests. */
  type = (field: GoalField, text: string): void => {
    this.change(field, text)
    this.saveSoon()
  }

  /** Pinyin that waits for its characters: a save would send it. */
  compose = (field: GoalField, text: string): void => {
    this.change(field, text)
    clearTimeout(this.timer)
    this.isSaveDue = false
  }

  /** For a value that is complete as soon as it is chosen. */
  choose = (field: GoalField, text: string): Promise<void> => {
    this.change(field, text)
    return this.save()
  }

  leaveField = (field: GoalField, view?: string): void => {
    const state = this.store.getState()
    if (state.field === this.names.fieldOf(field) && state.view === view) this.store.setState({ field: undefined })
    void this.save()
  }

  /** The app may not come back: what was just typed is not left waiting. */
  hurry = (): void => {
    if (this.timer !== undefined) void this.save()
  }

  private change(field: GoalField, text: string): void {
    const id = keyResultOf(this.names.fieldOf(field))
    if (id !== undefined) this.arrange((all) => changeKeyResult(all, id, { text }))
    else this.store.setState(({ changes }) => ({ changes: { ...changes, [field]: text } }))
  }

  private saveSoon(): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => void this.save(), SAVE_DELAY_MS)
  }

  /** One save after another: an older text must not arrive last. */
  private save = (): Promise<void> => {
    clearTimeout(this.timer)
    this.timer = undefined
    this.isSaveDue = true
    this.saving ??= this.saveAll().finally(() => (this.saving = undefined))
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
   * A save sends the list as it read it. A tick that comes meanwhile would be undone, and so would the words of another
   * tab.
   */
  private inTurn = <T>(work: () => Promise<T>): Promise<T> => runExclusive(`goal-edits:${this.id}`, work)

  private async sendChanges(asList = false): Promise<void> {
    const rows = asList ? undefined : writtenRows(this.store.getState().changes)
    try {
      // They are saved as one list: what another device has done to it meanwhile has to be in it.
      if (!rows) this.receive(await GoalsApi.getById(this.id))
    } catch (failure) {
      return this.report('实时保存失败', failure, NOT_SAVED)
    }
    const { goal } = this
    const { changes: sent, field } = this.store.getState()
    if (!goal || !Object.keys(sent).length) return
    // A goal without a name could not be found again: the old one stays until there is a new one.
    if (!goal.title.trim()) {
      if (field === 'title') return
      this.store.setState({ changes: changesSince(sent, { title: goal.title }) })
      this.isSaveDue = true
      return
    }
    try {
      const answer = await (rows ? this.sendFields(rows, sent) : this.sendList(goal, sent))
      this.takeOver(answer, ({ saved, changes, field: open }) => {
        const left = changesSince(changes, sent)
        const rowsWith = (each: GoalChanges) => withChanges(saved!, each).keyResults
        if (left.keyResults) left.keyResults = { before: rowsWith(sent), after: rowsWith(changes) }
        return this.names.applyTo(left, open)
      })
    } catch (failure) {
      // A key result that another device has removed comes back with the list.
      if (rows?.length) return this.sendChanges(true)
      await this.report('实时保存失败', failure, NOT_SAVED)
    }
  }

  /** Each key result by itself: in a list they would undo what another device ticks meanwhile. */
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
    this.isNaming = goal.keyResults.some(isNewKeyResult)
    try {
      const answer = await GoalsApi.update(this.id, contentOf(goal, changes), { seen })
      this.names.learnFrom(goal, answer)
      return answer
    } finally {
      this.isNaming = false
    }
  }

  // Key results

  toggleKeyResult = async (id: string): Promise<void> => {
    const known = this.goal?.keyResults.find((each) => each.id === id)
    const { isEditing, ticks } = this.store.getState()
    if (!known || isEditing || id in ticks) return
    const completed = !known.completed
    if (isNewKeyResult(known) || isMadeHere(known)) {
      // It may get its name at the server just now.
      this.arrange((all) => changeKeyResult(all, id, { completed }))
      return this.save()
    }
    this.store.setState({ ticks: { ...ticks, [id]: completed } })
    try {
      const sending = this.inTurn(() => this.sendFields([{ id, completed }]))
      this.ticking = sending
      const answer = await sending
      this.takeOver(answer, () => ({ ticks: this.ticksWithout(id) }))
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

  private arrange(change: (keyResults: KeyResult[]) => KeyResult[]): void {
    const { saved, changes: earlier } = this.store.getState()
    if (!saved) return
    const before = saved.keyResults
    // Without the ticks that are on their way: they are saved by themselves, or refused.
    const after = change(withChanges(saved, earlier).keyResults)
    const isUndone = !this.saving && after.length === before.length && after.every((each, at) => each === before[at])
    this.store.setState(({ changes }) => {
      const { keyResults: _, ...texts } = changes
      return { changes: isUndone ? texts : { ...texts, keyResults: { before, after } } }
    })
  }

  /** It reaches the server with the next change that is saved. */
  addKeyResult = (): void =>
    this.arrange((all) => [...all, { id: newKeyResultId(), text: NEW_TEXT, completed: false, order: all.length }])

  deleteKeyResult = (id: string): void => {
    this.arrange((all) => (all.length > 1 ? all.filter((each) => each.id !== id) : all))
    this.saveSoon()
  }

  moveKeyResult = (order: (keyResults: KeyResult[]) => KeyResult[]): void => {
    this.arrange(order)
    this.saveSoon()
  }

  // Decisions

  complete = () => this.act('complete', () => GoalsApi.complete(this.id), { isEditing: false })
  uncomplete = () => this.act('uncomplete', () => GoalsApi.uncomplete(this.id))
  pause = () => this.act('pause', () => GoalsApi.pause(this.id), { isEditing: false, pausedAt: new Date() })
  resume = () => this.act('resume', () => GoalsApi.resume(this.id), { pausedAt: undefined })

  private async act(name: string, send: () => Promise<Goal>, change: Partial<GoalEditorState> = {}): Promise<void> {
    if (this.isActing) return
    this.isActing = true
    try {
      this.dropUntouched()
      // What was just written would come back over the answer.
      await this.save()
      this.takeOver(await send(), () => change)
    } catch (failure) {
      await this.report(`Failed to ${name} goal`, failure, '操作失败，请稍后重试')
    } finally {
      this.isActing = false
    }
  }

  /** True when the goal lies in the trash. */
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

  private takeOver(answer: Goal, change: (state: GoalEditorState) => Partial<GoalEditorState>): void {
    this.store.setState((state) => ({
      saved: state.saved ? takeAnswer(state.saved, answer) : answer,
      ...change(state),
    }))
    // After a sign-out nothing of it stays on the device.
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
