import { useState } from 'react'
import { toast } from 'sonner'
import { appRouter } from '@/core/navigation/appRouter'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { DEFAULT_ASSISTANT_NAME } from '@/services/assistantName'
import { GoalsApi, type Goal, type GoalInput } from '@/services/GoalsApi'
import { makeOnce } from '@/services/makeOnce'
import { useBusy } from '@/ui/form/useBusy'
import { showNewGoal } from '../data/goalCaches'
import { goalDetailHref } from '../data/useOpenGoal'
import { changeNewGoal, goalInputOf, type NewGoalForm } from './newGoal'

const USUAL_MS = 90 * 86_400_000

const emptyForm = (): NewGoalForm => ({
  title: '',
  description: '',
  startDate: toLocalDateKey(),
  endDate: toLocalDateKey(new Date(Date.now() + USUAL_MS)),
  keyResults: [{ id: 1, text: '' }],
  reminderEnabled: false,
  reminderTime: '09:00',
})

/** A goal that is being set by hand. */
export function useCreateGoalForm() {
  const [form, setForm] = useState(emptyForm)
  const [create] = useState(() => makeOnce<GoalInput, Goal>(GoalsApi))
  const { isBusy: isLoading, run } = useBusy()
  const [isTitleMissing, setTitleMissing] = useState(false)
  const change = (part: Partial<NewGoalForm>) => {
    if (part.title?.trim()) setTitleMissing(false)
    setForm((current) => changeNewGoal(current, part))
  }

  const handleManualCreate = async () => {
    if (!form.title.trim()) {
      setTitleMissing(true)
      return
    }
    let id = ''
    const work = async () => {
      const goal = await create(goalInputOf(form))
      await showNewGoal(goal)
      toast.success('目标创建成功', { description: welcomeOf(goal) })
      id = goal.id
    }
    // Back leads to the list, not to a form that would make the goal again.
    if (await run(work, '创建失败，请重试')) appRouter.replace(goalDetailHref(id))
  }

  return {
    form,
    change,
    isLoading,
    isTitleMissing,
    handleManualCreate,
    handleAddKeyResult: () =>
      change({
        keyResults: [...form.keyResults, { id: Math.max(...form.keyResults.map(({ id }) => id)) + 1, text: '' }],
      }),
    handleDeleteKeyResult: (id: number) => change({ keyResults: form.keyResults.filter((each) => each.id !== id) }),
    handleUpdateKeyResult: (id: number, text: string) =>
      change({ keyResults: form.keyResults.map((each) => (each.id === id ? { id, text } : each)) }),
  }
}

/** Names the first expert who has joined, besides the assistant. */
function welcomeOf({ expertTeam }: Goal): string {
  const expert = expertTeam?.base?.find(({ role }) => role !== 'steward')
  return expert
    ? `🎉 ${expert.name} 已加入你的智囊团，${DEFAULT_ASSISTANT_NAME}将协助你推进目标`
    : `${DEFAULT_ASSISTANT_NAME}已就位，将协助你推进目标`
}
