import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { getDataOwner } from '@/localdata/currentUser'
import { useRefreshAfterChanges } from '@/localdata/queryCache/useRefreshAfterChanges'
import { nextOrder } from '@/records/planning/todos/data/todoLists'
import { AiApi, type TodayPlanItem } from '@/services/AiApi'
import { TodosApi, type Todo } from '@/services/TodosApi'

export interface TodayPlan {
  status: 'idle' | 'loading' | 'ready' | 'empty' | 'error'
  summary: string
  items: readonly TodayPlanItem[]
  /** The indexes of the selected `items`. */
  chosen: ReadonlySet<number>
  isConfirming: boolean
}

const IDLE: TodayPlan = { status: 'idle', summary: '', items: [], chosen: new Set(), isConfirming: false }
const FAILED = '加入今日计划失败，请稍后重试'

/**
 * Asks the assistant for a plan of the day. No todo is created before the user confirms it. The plan is dropped when
 * its day is over.
 */
export function useTodayPlan(date: string) {
  const [plan, setPlan] = useState(IDLE)
  const [plannedDate, setPlannedDate] = useState(date)
  if (plannedDate !== date) {
    setPlannedDate(date)
    setPlan(IDLE)
  }
  // While the plan is open, the user may change its todos on another page or device.
  const follow = async () => {
    if (plan.status !== 'ready' || plan.isConfirming) return
    const now = await loadPlannedTodos(plan)
    setPlan((current) => (current.status === 'ready' ? followTodos(current, now) : current))
  }
  useRefreshOnFocus({ active: true, onRefresh: follow })
  useRefreshAfterChanges({ active: true, onRefresh: follow })
  const newest = useRef(0)
  const change = (part: Partial<TodayPlan>) => setPlan((current) => ({ ...current, ...part }))

  const ask = async () => {
    newest.current += 1
    const own = newest.current
    const owner = getDataOwner()
    // The response is ignored if there is a newer request, the plan was dismissed, or another user has signed in.
    const isWanted = () => own === newest.current && owner === getDataOwner()
    setPlan({ ...IDLE, status: 'loading' })
    try {
      const { summary = '', recommendations: items = [] } = await AiApi.recommendTodayPlan(date)
      if (!isWanted()) return
      if (toLocalDateKey() !== date) return setPlan(IDLE)
      const status = items.length ? 'ready' : 'empty'
      setPlan({ ...IDLE, status, summary, items, chosen: new Set(items.keys()) })
    } catch (failure) {
      if (!isWanted()) return
      appLogger.error('[TodayPlanRecommend] Failed to load recommendation', { error: failureText(failure) })
      setPlan({ ...IDLE, status: 'error' })
    }
  }

  const confirm = async () => {
    if (!plan.chosen.size || plan.isConfirming) return
    change({ isConfirming: true })
    const latest = followTodos(plan, await loadPlannedTodos(plan))
    const items = latest.items.filter((_, at) => latest.chosen.has(at))
    if (!items.length) return setPlan(latest)
    const first = await nextOrder(date)
    const outcomes = await Promise.allSettled(items.map((item, at) => write(item, { date, order: first + at })))
    const failed = outcomes.filter(({ status }) => status === 'rejected').length
    if (failed === items.length) {
      toast.error(FAILED)
      return change({ isConfirming: false })
    }
    if (failed) toast.warning(`已加入 ${items.length - failed} 项，${failed} 项失败`)
    else toast.success('已加入今日计划')
    setPlan(IDLE)
  }

  return {
    ...plan,
    ask: () => void ask(),
    confirm: () => void confirm(),
    dismiss: () => {
      newest.current += 1
      setPlan(IDLE)
    },
    toggle: (at: number) => {
      const chosen = new Set(plan.chosen)
      if (!chosen.delete(at)) chosen.add(at)
      change({ chosen })
    },
  }
}

/** The todos that the plan would move to today, by their ids. A deleted todo is null. */
type PlannedTodos = ReadonlyMap<string | undefined, Todo | null>

async function loadPlannedTodos({ items }: TodayPlan): Promise<PlannedTodos> {
  const todos = new Map<string, Todo | null>()
  const load = async (id: string) => {
    try {
      todos.set(id, await TodosApi.getById(id))
    } catch (failure) {
      if (isNotFound(failure)) todos.set(id, null)
    }
  }
  await Promise.all(items.flatMap(({ sourceTodoId }) => (sourceTodoId ? load(sourceTodoId) : [])))
  return todos
}

/** Removes the todos from the plan that the user has completed, moved or deleted, and shows new titles. */
function followTodos(plan: TodayPlan, todos: PlannedTodos): TodayPlan {
  const entries = plan.items.flatMap((item, at) => {
    const todo = todos.get(item.sourceTodoId)
    const isDone = todo === null || todo?.completed || (todo && todo.date !== item.sourceDate)
    return isDone ? [] : { item: todo ? { ...item, title: todo.title } : item, isChosen: plan.chosen.has(at) }
  })
  if (!entries.length) return IDLE
  const chosen = new Set(entries.flatMap(({ isChosen }, at) => (isChosen ? at : [])))
  return { ...plan, items: entries.map(({ item }) => item), chosen }
}

export type TodayPlanFlow = ReturnType<typeof useTodayPlan>

function write(item: TodayPlanItem, place: { date: string; order: number }): Promise<unknown> {
  const { title, goalId, time, endTime, estimatedSeconds, action, sourceTodoId } = item
  const slot = { ...place, ...(time && { time, ...(endTime && { endTime }) }) }
  // Only the day and time of an existing todo are sent. Another device may have changed its title in the meantime.
  if (action === 'reschedule' && sourceTodoId) return TodosApi.update(goalId, sourceTodoId, slot)
  return TodosApi.create(goalId, { title, ...slot, ...(estimatedSeconds && { estimatedSeconds }) })
}
