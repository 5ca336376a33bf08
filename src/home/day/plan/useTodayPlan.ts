import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { getDataOwner } from '@/localdata/currentUser'
import { nextOrder, onTodoChanges, type TodoChange } from '@/records/planning/todos/data/todoLists'
import { AiApi, type TodayPlanItem } from '@/services/AiApi'
import { TodosApi } from '@/services/TodosApi'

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
  // The plan stays open while the user works on other pages. Without this, it would undo what is changed there.
  useEffect(() => onTodoChanges((changes) => setPlan((current) => changes.reduce(followTodo, current))), [])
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
    const items = plan.items.filter((_, at) => plan.chosen.has(at))
    if (!items.length || plan.isConfirming) return
    change({ isConfirming: true })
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

/**
 * Applies a change of a todo that the plan would move to today. It is removed from the plan if the user has completed,
 * moved or deleted it.
 */
function followTodo(plan: TodayPlan, { before, after }: TodoChange): TodayPlan {
  const isPlanned = ({ sourceTodoId }: TodayPlanItem) => !!sourceTodoId && sourceTodoId === before?.id
  const at = plan.items.findIndex(isPlanned)
  if (at < 0) return plan
  if (after && !after.completed && after.date === before!.date)
    return { ...plan, items: plan.items.map((item) => (isPlanned(item) ? { ...item, title: after.title } : item)) }
  const items = plan.items.filter((item) => !isPlanned(item))
  const chosen = [...plan.chosen].flatMap((each) => (each === at ? [] : each > at ? each - 1 : each))
  return items.length ? { ...plan, items, chosen: new Set(chosen) } : IDLE
}

export type TodayPlanFlow = ReturnType<typeof useTodayPlan>

function write(item: TodayPlanItem, place: { date: string; order: number }): Promise<unknown> {
  const { title, goalId, time, endTime, estimatedSeconds, action, sourceTodoId } = item
  const slot = { ...place, ...(time && { time, ...(endTime && { endTime }) }) }
  // Its title and estimate aren't sent: another device may have changed them since the plan was made.
  if (action === 'reschedule' && sourceTodoId) return TodosApi.update(goalId, sourceTodoId, slot)
  return TodosApi.create(goalId, { title, ...slot, ...(estimatedSeconds && { estimatedSeconds }) })
}
