import { Play } from 'lucide-react'
import { SYSTEM_FEATURE_ENABLED } from '@/core/pages/featureFlags'
import type { WorkoutPlan } from '@/services/WorkoutApi'
import { RoundButton } from './PlayerControlBar'

interface PlayerStartScreenProps {
  plan: WorkoutPlan
  /** The index of the step that the user wants to try out. Undefined for the whole course. */
  trialStep?: number
  isDrawing: boolean
  onStart: () => void
}

export function PlayerStartScreen({ plan, trialStep, isDrawing, onStart }: PlayerStartScreenProps) {
  const { category, title, description, steps, plannedSeconds = 0, rewardItem } = plan
  const minutes = Math.max(1, Math.round(plannedSeconds / 60))
  return (
    // On short screens, the padding prevents the side buttons from covering the title.
    <section className="mt-auto flex min-h-0 flex-col items-center px-6 pb-[calc(var(--safe-area-bottom)+2.25rem)] text-center text-sm text-white/82 tablet:pb-16 [@media(561px<=height<=700px)]:px-17 [@media(max-height:560px)]:pt-21 [@media(max-height:560px)]:pb-4 max-tablet:[@media(min-height:701px)]:max-h-[calc(100%-19rem)]">
      {/* A long description scrolls, so that the start button stays visible. */}
      <div className="grid min-h-0 grid-cols-1 justify-items-center gap-1.5 overflow-y-auto wrap-anywhere">
        <p>{category || '训练课程'}</p>
        <h1 className="text-3xl font-semibold text-balance text-white">{title}</h1>
        <p className="tabular-nums">
          {trialStep === undefined
            ? `${steps.length} 个动作 · 约 ${minutes} 分钟`
            : `单个动作试放 · 第 ${trialStep + 1}/${steps.length} 个`}
        </p>
        {isDrawing && <p role="status">动作图正在生成，可以先开练</p>}
        {description && (
          <p className="mt-1.5 max-w-76 text-balance break-keep [@media(max-height:560px)]:max-w-none">{description}</p>
        )}
        {SYSTEM_FEATURE_ENABLED && rewardItem && (
          <p>
            {rewardItem.icon} 完成可得「{rewardItem.title}」
          </p>
        )}
      </div>
      <div className="mt-7 shrink-0 [@media(max-height:560px)]:mt-2">
        <RoundButton isMain icon={Play} label="开始训练" onClick={onStart} />
      </div>
    </section>
  )
}
