import { useEffect, useRef } from 'react'
import { FocusCountdownRing } from '@/records/planning/focus/ring/FocusCountdownRing'
import { cn } from '@/ui/cn'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import type { GuidanceStep } from '../MindfulnessApi'
import { nearestLength, longestLength, presetsOf, stepAt, stepsOf } from '../run/guidanceScript'
import { meditationCourse, seekTo } from '../run/meditationCourse'
import { PracticeButtons } from './PracticeButtons'
import { PracticeFace, RING_SIZE } from './PracticeFace'
import type { PracticePlayerProps } from './PracticePlayer'
import { usePracticeRun } from './usePracticeRun'
import { usePracticeVoice } from './usePracticeVoice'

/**
 * When the user hasn't changed the duration for this long, it is corrected to the nearest one that the exercise has.
 */
const SETTLE_MS = 400

export function MeditationPlayer({ exercise, length, voiceId, isVoiceOn, onRunningChange }: PracticePlayerProps) {
  const fit = (seconds: number) => nearestLength(exercise, seconds)
  const { run, state, status } = usePracticeRun(exercise, () => meditationCourse, fit(length), onRunningChange)
  const presets = presetsOf(exercise)
  const steps = stepsOf(exercise, state.length)
  const at = stepAt(steps, state.length - state.remaining)
  const step = steps[at]
  const clipOf = ({ audioUrls, audioUrl }: GuidanceStep) => audioUrls?.[voiceId] ?? audioUrl
  usePracticeVoice({
    owner: 'meditation',
    status,
    isOn: isVoiceOn,
    // The voice is part of the id, so that the current line is repeated when the user chooses another voice.
    line: step && { id: `${at} ${voiceId}`, text: step.text, url: clipOf(step) },
    ahead: steps.slice(at + 1).map(clipOf),
  })

  const settling = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(settling.current), [])
  const choose = (seconds: number) => {
    clearTimeout(settling.current)
    run.setLength(fit(seconds))
  }
  // Accepts any duration at first, because the user may still be changing it. Shortly afterwards, `choose` corrects it
  // to the nearest duration that the exercise has.
  const edit = (seconds: number) => {
    clearTimeout(settling.current)
    run.setLength(Math.min(seconds, longestLength(exercise)))
    settling.current = setTimeout(() => choose(seconds), SETTLE_MS)
  }
  const start = () => {
    choose(state.length)
    run.start()
  }
  return (
    <PracticeFace
      ring={
        <FocusCountdownRing
          totalSeconds={state.length}
          remainingSeconds={state.remaining}
          status={status}
          size={RING_SIZE}
          subject="冥想"
          runningLabel="冥想中"
          editable
          editHint="点击数字调整时长 · 准备好后点开始"
          maxMinutes={Math.ceil(longestLength(exercise) / 60)}
          onTimeChange={edit}
          onSeek={(remaining) => run.change((current) => seekTo(current, remaining))}
        />
      }
    >
      {presets.length > 0 && (
        <div
          role="group"
          aria-label="时长"
          // Invisible instead of removed, so that the ring doesn't move when the exercise starts.
          className={cn('mt-5 flex flex-wrap justify-center gap-2', status !== 'idle' && 'invisible')}
        >
          {presets.map((preset) => (
            <ChoiceChip key={preset} isChosen={preset === state.length} onClick={() => choose(preset)}>
              {preset / 60} 分钟
            </ChoiceChip>
          ))}
        </div>
      )}
      <p className="my-6 grid min-h-11 max-w-88 place-content-center text-center text-sm text-balance wrap-anywhere break-keep text-muted-foreground">
        {step?.text || exercise.script || '跟随引导，慢慢放松身心'}
      </p>
      <PracticeButtons status={status} run={run} onStart={start} />
    </PracticeFace>
  )
}
