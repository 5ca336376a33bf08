import { useState } from 'react'
import { toast } from 'sonner'
import { create } from 'zustand'
import { createFormDraft } from '@/chat/engine/drafts/createFormDraft'
import { useToday } from '@/core/activity/useToday'
import { appRouter } from '@/core/navigation/appRouter'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { DEFAULT_ASSISTANT_NAME } from '@/services/assistantName'
import { createFormSaver } from '@/services/createFormSaver'
import { GoalsApi, type Goal, type GoalInput } from '@/services/GoalsApi'
import { useBusy } from '@/ui/form/useBusy'
import { showNewGoal } from '../data/goalCaches'
import { goalDetailHref } from '../data/useOpenGoal'
import { enterNewGoal, goalInputOf, newGoalOn, type NewGoalForm } from './newGoal'

interface NewGoal {
  isSaving: boolean
  /**
   * Saves the goal. If that fails, the next try has to use the same function. Otherwise the goal could be created
   * twice.
   */
  save?: (goal: GoalInput) => Promise<Goal>
}

const begin = (): NewGoal => ({ isSaving: false, save: undefined })

/** The content of the form. It is kept when the user leaves the page, until the goal is created. */
const newGoal = createFormDraft<NewGoalForm>('goal')
/** Whether the goal is being saved. The page may be closed and opened again meanwhile. */
const useNewGoal = create(begin)
onSessionEnd('traces', () => useNewGoal.setState(begin()))

/** The form in which the user creates a goal. */
export function useCreateGoalForm() {
  const entered = newGoal.useEntered()
  const { isSaving } = useNewGoal()
  const today = useToday()
  const form = newGoalOn(today, entered)
  const { run } = useBusy()
  const [isTitleMissing, setTitleMissing] = useState(false)
  const change = (part: Partial<NewGoalForm>) => {
    if (part.title?.trim()) setTitleMissing(false)
    newGoal.change((now) => enterNewGoal(today, now, part))
  }

  const handleManualCreate = async () => {
    if (!form.title.trim()) {
      setTitleMissing(true)
      return
    }
    // A second tap may come before the form is disabled. It must not create a second goal.
    if (useNewGoal.getState().isSaving) return
    const begun = newGoal.sentHere()
    const { save = createFormSaver<GoalInput, Goal>(GoalsApi, begun ?? newGoal.keyFor(form), !!begun) } =
      useNewGoal.getState()
    useNewGoal.setState({ isSaving: true, save })
    let id = ''
    const work = async () => {
      const goal = await save(goalInputOf(form))
      // The form is cleared as soon as the goal exists. If the session ended during `showNewGoal`, the user would
      // otherwise find the same input in the form again.
      newGoal.clear()
      id = goal.id
      await showNewGoal(goal)
      toast.success('目标创建成功', { description: welcomeOf(goal) })
    }
    // Replaces the form's page in the history, so that going back leads to the list of goals.
    if (await run(work, '创建失败，请重试')) appRouter.replace(goalDetailHref(id))
    useNewGoal.setState(id ? begin() : { isSaving: false })
  }

  return {
    form,
    change,
    isLoading: isSaving,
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

/** A welcome message. It names the assistant and, if the goal's team has one, the first other expert. */
function welcomeOf({ expertTeam }: Goal): string {
  const expert = expertTeam?.base?.find(({ role }) => role !== 'steward')
  return expert
    ? `🎉 ${expert.name} 已加入你的智囊团，${DEFAULT_ASSISTANT_NAME}将协助你推进目标`
    : `${DEFAULT_ASSISTANT_NAME}已就位，将协助你推进目标`
}
