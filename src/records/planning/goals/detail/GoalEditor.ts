import { toast } from 'sonner'
import { createStore } from 'zustand/vanilla'
import { ApiError } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { GoalsApi, type Goal, type KeyResult } from '@/services/GoalsApi'
import { forgetGoal, refreshGoal, showChangedGoal } from '../data/goalCaches'
import { progressOf } from '../data/goalNumbers'
import {
  changeKeyResult,
  changeOf,
  changesSince,
  contentOf,
  takeAnswer,
  textOf,
  type GoalChanges,
  type GoalField,
} from './goalChanges'

const SAVE_DELAY_MS = 800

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
  /** Since when the goal rests, when it was stopped here. */
  pausedAt?: Date
  isDeleting: boolean
}

/** The goal as the screen shows it. */
export function shownGoal({ saved, changes, ticks }: GoalEditorState): Goal | undefined {
  if (!saved) return undefined
  const goal = { ...saved, ...changes }
  const ids = Object.keys(ticks)
  if (!ids.length) return goal
  const keyResults = goal.keyResults.map((each) => ({ ...each, completed: ticks[each.id] ?? each.completed }))
  return { ...goal, keyResults, progress: progressOf(keyResults) }
}

/** One goal while its page is open: what is written, ticked and decided there, and how that reaches the server. */
export class GoalEditor {
  readonly store = createStore<GoalEditorState>(() => ({ changes: {}, ticks: {}, isEditing: false, isDeleting: false }))
  private timer: ReturnType<typeof setTimeout> | undefined
  private saving: Promise<void> | undefined
  private isSaveDue = false
  private isActing = false

  /** `id` is the one that the page was opened by; a goal made without a link has another once it was sent. */
  constructor(private readonly id: string) {}

  private get goal(): Goal | undefined {
    return shownGoal(this.store.getState())
  }

  receive = (saved: Goal): void => this.store.setState({ saved })

  reload = async (): Promise<void> => {
    try {
      this.receive(await refreshGoal(this.id))
    } catch (failure) {
      appLogger.warnUnlessTransient('[Goals] Failed to reload goal', failure)
    }
  }

  // Writing

  toggleEditing = (): void => {
    const { isEditing } = this.store.getState()
    this.store.setState({ isEditing: !isEditing, field: undefined })
    if (isEditing && this.hasRearranged()) void this.save()
  }

  /** Key results were removed or moved. One that was only added, and never given words, is not worth a save. */
  private hasRearranged(): boolean {
    const { saved, changes } = this.store.getState()
    if (!saved || !changes.keyResults) return false
    const known = saved.keyResults.map(({ id }) => id)
    const left = changes.keyResults.flatMap(({ id }) => (known.includes(id) ? id : []))
    return left.join() !== known.join()
  }

  openField = (field: GoalField): void => this.store.setState({ field })

  /** Every letter stands in the changes at once; they are sent when the hand rests. */
  type = (field: GoalField, text: string): void => {
    this.change(field, text)
    clearTimeout(this.timer)
    this.timer = setTimeout(() => void this.save(), SAVE_DELAY_MS)
  }

  /** For a value that is complete as soon as it is chosen. */
  choose = (field: GoalField, text: string): Promise<void> => {
    this.change(field, text)
    return this.save()
  }

  leaveField = (field: GoalField): void => {
    if (this.store.getState().field === field) this.store.setState({ field: undefined })
    void this.save()
  }

  /** The app may not come back: what was just typed is not left waiting. */
  hurry = (): void => {
    if (this.timer !== undefined) void this.save()
  }

  private change(field: GoalField, text: string): void {
    const { goal } = this
    if (goal) this.store.setState(({ changes }) => ({ changes: { ...changes, ...changeOf(goal, field, text) } }))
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
    // Whoever has written on meanwhile keeps the field.
    const nextField = () => {
      const now = this.store.getState().field
      return now && (now !== field || textOf(this.goal!, now) !== textOf(goal, now)) ? now : undefined
    }
    try {
      const answer = await GoalsApi.update(this.id, contentOf(goal, sent))
      const next = nextField()
      this.takeOver(answer, ({ changes }) => ({ changes: changesSince(changes, sent), field: next }))
    } catch (failure) {
      this.report('实时保存失败', failure, '保存失败，请重试')
      this.store.setState({ field: nextField() })
    }
  }

  // Key results

  toggleKeyResult = async (id: string): Promise<void> => {
    const known = this.goal?.keyResults.find((each) => each.id === id)
    const { isEditing, ticks } = this.store.getState()
    if (!known || isEditing || id in ticks) return
    const completed = !known.completed
    this.store.setState({ ticks: { ...ticks, [id]: completed } })
    try {
      await GoalsApi.updateKeyResult(this.id, id, { completed })
      const { saved, changes } = this.store.getState()
      const keyResults = changeKeyResult(saved!.keyResults, id, { completed })
      this.takeOver({ ...saved!, keyResults, progress: progressOf(keyResults) }, () => ({
        ticks: this.ticksWithout(id),
        ...(changes.keyResults && {
          changes: { ...changes, keyResults: changeKeyResult(changes.keyResults, id, { completed }) },
        }),
      }))
    } catch (failure) {
      this.store.setState({ ticks: this.ticksWithout(id) })
      const isGone = failure instanceof ApiError && failure.status === 404
      const notice = isGone ? '关键成果已在别处变更，正在为你刷新' : '勾选失败，请稍后重试'
      this.report('Failed to update key result', failure, notice)
      if (isGone) await this.reload()
    }
  }

  private ticksWithout(id: string): GoalEditorState['ticks'] {
    const { [id]: _, ...others } = this.store.getState().ticks
    return others
  }

  /** New, removed and moved key results reach the server with the next text that is saved, or when editing ends. */
  private arrange(change: (keyResults: KeyResult[]) => KeyResult[]): void {
    const { goal } = this
    if (goal) this.store.setState(({ changes }) => ({ changes: { ...changes, keyResults: change(goal.keyResults) } }))
  }

  addKeyResult = (): void =>
    this.arrange((all) => [
      ...all,
      { id: `kr-${Date.now()}`, text: '新的关键成果', completed: false, order: all.length },
    ])

  deleteKeyResult = (id: string): void =>
    this.arrange((all) => (all.length > 1 ? all.filter((each) => each.id !== id) : all))

  moveKeyResult = (order: (keyResults: KeyResult[]) => KeyResult[]): void => this.arrange(order)

  // Decisions

  complete = () => this.act('complete', () => GoalsApi.complete(this.id))
  uncomplete = () => this.act('uncomplete', () => GoalsApi.uncomplete(this.id))
  pause = () => this.act('pause', () => GoalsApi.pause(this.id), { isEditing: false, pausedAt: new Date() })
  resume = () => this.act('resume', () => GoalsApi.resume(this.id), { pausedAt: undefined })

  private async act(name: string, send: () => Promise<Goal>, change: Partial<GoalEditorState> = {}): Promise<void> {
    if (this.isActing) return
    this.isActing = true
    try {
      // What was just written would come back over the answer.
      await this.save()
      this.takeOver(await send(), () => change)
    } catch (failure) {
      this.report(`Failed to ${name} goal`, failure, '操作失败，请稍后重试')
    } finally {
      this.isActing = false
    }
  }

  /** True when the goal lies in the trash. */
  delete = async (): Promise<boolean> => {
    this.store.setState({ isDeleting: true })
    try {
      await GoalsApi.delete(this.id)
      await forgetGoal(this.id, this.store.getState().saved?.id ?? this.id)
      return true
    } catch (failure) {
      this.report('Failed to delete goal', failure, '删除失败，请稍后重试')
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
    void showChangedGoal(this.id, this.store.getState().saved!)
  }

  private report(log: string, failure: unknown, notice: string): void {
    appLogger.error(`[Goals] ${log}`, { error: failureText(failure) })
    toast.error(notice)
  }
}
