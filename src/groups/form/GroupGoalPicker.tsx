import { Check } from 'lucide-react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GOAL_LIST } from '@/records/planning/goals/data/goalCaches'
import { cn } from '@/ui/cn'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { Spinner } from '@/ui/page/Spinner'

interface GroupGoalPickerProps {
  /** Id of the goal, or an empty string. */
  value: string
  onChange: (goalId: string) => void
  /** Adds an option with this label, for a group without a goal. */
  noGoalLabel?: string
}

/** Lets the user choose the goal that a group works on. */
export function GroupGoalPicker({ value, onChange, noGoalLabel }: GroupGoalPickerProps) {
  const { data, isInitialLoading, isRefreshing, error, refresh } = useLocalFirstQuery(GOAL_LIST)
  const goals = data?.filter(({ isActive }) => isActive !== false)
  const options = [
    ...(noGoalLabel ? [{ id: '', title: noGoalLabel, color: 'var(--muted-foreground)' }] : []),
    ...(goals ?? []),
  ]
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
              {/* Some goals have a gradient such as "from-purple-500 to-blue-500" as their colour. It isn't valid CSS,
                  so the browser ignores it and the dot is violet. */}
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
      {!goals &&
        (isInitialLoading || isRefreshing ? (
          <p role="status" className="flex items-center gap-2 py-2 text-sm text-muted-foreground">
            <Spinner />
            正在加载目标...
          </p>
        ) : (
          <ContentUnavailable
            failed="目标加载失败"
            failure={error ?? undefined}
            offline="联网后打开过目标，断网也能选择"
            onRetry={() => void refresh({ force: true })}
          />
        ))}
      {!noGoalLabel && goals?.length === 0 && (
        <p className="py-2 text-sm text-muted-foreground">还没有进行中的目标，先去目标页创建一个吧。</p>
      )}
    </div>
  )
}
