import { CircleCheck, CircleDot } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { GoalSection } from './GoalSection'
import { GoalText } from './GoalText'
import type { OpenGoal } from './useGoalDetailScreen'

const HELP = {
  label: '什么是黄金圈法则？',
  term: '黄金圈法则',
  text: '：从内到外思考 - 为什么(WHY) → 如何做(HOW) → 是什么(WHAT)',
}

const QUESTIONS = [
  { field: 'why', emoji: '🎯', title: 'WHY - 为什么' },
  { field: 'how', emoji: '🛠', title: 'HOW - 如何做' },
  { field: 'what', emoji: '📋', title: 'WHAT - 是什么' },
] as const

/** Lets the user complete a goal and then write a review of it. */
export function GoldenCircleReviewCard({ screen }: { screen: OpenGoal }) {
  const { goal, editor } = screen
  return (
    <GoalSection icon={CircleDot} title="目标复盘（黄金圈法则）" help={HELP}>
      {goal.completedDate ? (
        <>
          <div className="mt-2 flex items-center gap-2.5 rounded-inner bg-success-soft py-2 pr-2 pl-3 text-sm text-success">
            <CircleCheck size={18} aria-hidden className="shrink-0" />
            <p className="grow">恭喜完成目标！现在来复盘你的成长历程吧</p>
            <Button variant="outline" size="sm" className="text-warning" onClick={() => void editor.uncomplete()}>
              重新激活
            </Button>
          </div>
          {QUESTIONS.map(({ field, emoji, title }) => (
            <div key={field} className="mt-4">
              <h4 className="mb-1 text-sm text-muted-foreground">
                <span aria-hidden>{emoji}</span> {title}
              </h4>
              <div className="flex font-serif text-base leading-reading">
                {/* A completed goal has no edit mode, so these texts can always be edited. */}
                <GoalText screen={screen} field={field} label={title.split(' - ')[1]!} isMultiline canEdit />
              </div>
            </div>
          ))}
        </>
      ) : (
        <>
          <p className="mt-2 text-sm text-muted-foreground">完成目标后，复盘你的WHY / HOW / WHAT</p>
          <Button data-keep-clear variant="secondary" className="mt-3 w-full" onClick={() => void editor.complete()}>
            <CircleCheck size={18} aria-hidden />
            完成目标
          </Button>
        </>
      )}
    </GoalSection>
  )
}
