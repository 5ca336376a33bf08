import { useEffect, useId, useState } from 'react'
import { useStore } from 'zustand'
import { useAuth } from '@/auth/useAuth'
import { useToday } from '@/core/activity/useToday'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { goalDetail } from '../data/goalCaches'
import { goalTime, isPaused } from '../data/goalNumbers'
import { goalEditor, shownGoal } from './GoalEditor'

/**
 * The state and the actions of a goal's page or detail pane. The component needs the goal's id as its React `key`,
 * because this hook doesn't switch to another goal.
 */
export function useGoalDetailScreen(id: string | undefined) {
  const { isAuthenticated } = useAuth()
  const query = useLocalFirstQuery({ ...goalDetail(id), enabled: isAuthenticated && !!id })
  const [editor] = useState(() => goalEditor(id ?? ''))
  const view = useId()
  const state = useStore(editor.store)
  const { data, error } = query
  const today = useToday()
  useEffect(() => {
    if (data) editor.receive(data)
  }, [data, editor])
  useEffect(() => editor.open(view), [editor, view])
  useEffect(() => editor.leaveIfGone(error), [error, editor])

  useEffect(() => {
    const flushWhenHidden = () => document.hidden && editor.flush()
    document.addEventListener('visibilitychange', flushWhenHidden)
    return () => document.removeEventListener('visibilitychange', flushWhenHidden)
  }, [editor])

  const goal = shownGoal({ ...state, saved: state.saved ?? data })
  const countedOn = state.pausedAt && goal && !goal.isActive ? toLocalDateKey(state.pausedAt) : today
  return {
    /** The query, whose data contain the unsaved changes. */
    query: { ...query, data: goal },
    goal,
    editor,
    isEditing: state.isEditing,
    view,
    field: state.view === view ? state.field : undefined,
    isDeleting: state.isDeleting,
    isPaused: !!goal && isPaused(goal),
    time: goal && goalTime(goal, countedOn),
  }
}

type GoalDetailScreen = ReturnType<typeof useGoalDetailScreen>
/** A `GoalDetailScreen` whose goal is loaded. */
export type OpenGoal = GoalDetailScreen & { goal: NonNullable<GoalDetailScreen['goal']> }
