import { Pause, Play, SkipBack, SkipForward, type LucideIcon } from 'lucide-react'
import { formatDurationClock } from '@/core/text/dateTexts'
import type { WorkoutStep } from '@/services/WorkoutApi'
import { cn } from '@/ui/cn'
import { figuresOf, setsOf, type WorkoutSegment } from './segments'
import type { RunState, WorkoutRun } from './WorkoutRun'

const PHASES = { prep: '准备', work: '训练中', rest: '休息' }

interface PlayerControlBarProps {
  run: WorkoutRun
  state: RunState
  step: WorkoutStep
  segment: WorkoutSegment
}

export function PlayerControlBar({ run, state, step, segment }: PlayerControlBarProps) {
  const { value, goal } = figuresOf(step, segment, state.remaining)
  const isPlaying = state.status === 'playing'
  return (
    <section
      data-keep-clear="edge"
      className="mx-auto mt-auto w-full max-w-136 px-5 pb-[calc(var(--safe-area-bottom)+1.25rem)] [text-shadow:0_0_6px_rgb(0_0_0/.45)] tablet:pb-8"
    >
      <div className="flex items-end justify-between gap-3">
        <p className="text-[4rem] leading-[1.125] tracking-[-.02em] whitespace-nowrap tabular-nums">
          {value}
          <small className="ml-1 text-lg tracking-normal text-white/72">{goal}</small>
        </p>
        <p className="min-w-0 pb-2.5 text-right text-sm break-keep tabular-nums">
          <b className="font-semibold">
            {PHASES[segment.kind]}
            {setsOf(step) > 1 && ` · 第 ${segment.setIndex + 1}/${setsOf(step)} 组`}
          </b>
          <span className="block text-white/78">{formatDurationClock(state.elapsed)}</span>
        </p>
      </div>
      <div className="mt-5 flex items-center justify-center gap-8">
        <RoundButton icon={SkipBack} label="上一个" disabled={state.at === 0} onClick={run.back} />
        <RoundButton
          isMain
          icon={isPlaying ? Pause : Play}
          label={isPlaying ? '暂停' : '继续'}
          onClick={isPlaying ? run.pause : run.resume}
        />
        <RoundButton icon={SkipForward} label="下一个动作" onClick={run.skip} />
      </div>
    </section>
  )
}

interface RoundButtonProps {
  icon: LucideIcon
  label: string
  /** Shows the button larger and in the accent colour. */
  isMain?: boolean
  disabled?: boolean
  onClick: () => void
}

export const RoundButton = ({ icon: Icon, label, isMain = false, ...rest }: RoundButtonProps) => (
  <button
    type="button"
    aria-label={label}
    {...rest}
    className={cn(
      'ui-control grid place-items-center rounded-full [&_svg]:fill-current',
      isMain ? 'size-18 bg-action text-action-foreground hover:bg-action-hover' : 'size-12 bg-muted/80 hover:bg-muted',
    )}
  >
    <Icon size={isMain ? 28 : 20} aria-hidden />
  </button>
)
