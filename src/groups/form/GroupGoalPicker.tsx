import { Check } from 'lucide-react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GOAL_LIST } from '@/records/planning/goals/data/goalCaches'
import type { Goal } from '@/services/GoalsApi'
import { cn } from '@/ui/cn'
import { Spinner } from '@/ui/page/Spinner'

/** The user's active goals; undefined while they load. */
export function useActiveGoals(): readonly Goal[] | undefined {
  const { data, isInitialLoading } = useLocalFirstQuery(GOAL_LIST)
  if (!data && isInitialLoading) return undefined
  return (data ?? []).filter(({ isActive }) => isActive !== false)
}

interface GroupGoalPickerProps {
  goals: readonly Goal[] | undefined
  /** Empty for none. */
  value: string
  onChange: (goalId: string) => void
  /** Names the choice of no goal, where there is one. */
  none?: string
}

/** Which goal a group works on. */
export function GroupGoalPicker({ goals, value, onChange, none }: GroupGoalPickerProps) {
  const options = [...(none ? [{ id: '', title: none, color: 'var(--muted-foreground)' }] : []), ...(goals ?? [])]
  return (
    <div className="grid gap-1">
      <p id="group-goal-label" className="text-sm">
        关联目标
      </p>
      {options.length > 0 && (
        <div role="radiogroup" aria-labelledby="group-goal-label" className="grid max-h-60 gap-1 overflow-y-auto">
          {options.map(({ id, title, color }) => (
            <button
              key={id}
              type="button"
              role="radio"
              aria-checked={id === value}
              onClick={() => onChange(id)}
              className={cn(
                'ui-control flex min-h-touch items-center gap-3 rounded-control border px-3 py-2 text-left text-sm',
                id === value ? 'border-primary-line bg-primary-soft' : 'border-transparent hover:bg-fill',
              )}
            >
              {/* Goals made in the app name two colours of a gradient, which is no background. */}
              <i
                aria-hidden
                className="size-2 shrink-0 rounded-full bg-[#8b5cf6]"
                style={{ background: color ?? undefined }}
              />
              <span className="min-w-0 grow truncate">{title}</span>
              {id === value && <Check size={18} aria-hidden className="shrink-0 text-primary" />}
            </button>
          ))}
        </div>
      )}
      {!goals && (
        <p role="status" className="flex items-center gap-2 py-2 text-sm text-muted-foreground">
          <Spinner />
          正在加载目标...
        </p>
      )}
      {!none && goals?.length === 0 && (
        <p className="py-2 text-sm text-muted-foreground">还没有进行中的目标，先去目标页创建一个吧。</p>
      )}
    </div>
  )
}
