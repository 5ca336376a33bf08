/*
 * Runs a breathing exercise on screen and speaks its phases. One pattern drives both the course
 * that counts the phases down and the ring that animates them. The state of the run then feeds the
 * ring, the remaining time and the voice, while the buttons act on that same run.
 */
import { useState } from 'react'
import { formatMediaClock } from '@/media/video/videoTexts'
import { cn } from '@/ui/cn'
import type { BreathingPhase } from '../MindfulnessApi'
import { breathingCourse, patternOf, phasesAfter } from '../run/breathingCourse'
import { BreathingRing } from './BreathingRing'
import { PracticeButtons } from './PracticeButtons'
import { PracticeFace } from './PracticeFace'
import type { PracticePlayerProps } from './PracticePlayer'
import { usePracticeRun } from './usePracticeRun'
import { usePracticeVoice } from './usePracticeVoice'

const SPOKEN = { inhale: '吸气', holdIn: '屏住呼吸', exhale: '呼气', holdOut: '屏住呼吸' }

export function BreathingPlayer({ exercise, length, voiceId, isVoiceOn, onRunningChange }: PracticePlayerProps) {
  // Kept from the first render, because `usePracticeRun` also builds its course only once. A
  // pattern that changed later would make the disk and the clips disagree with the counted phases.
  const [pattern] = useState(() => patternOf(exercise.breathingPattern))
  const { run, state, status } = usePracticeRun(exercise, () => breathingCourse(pattern), length, onRunningChange)
  const { phase, remaining } = state
  // A clip in the chosen voice comes first, then the phase's general clip. Without either, the
  // voice gets no URL and synthesises the `SPOKEN` text.
  const clipOf = (each: BreathingPhase) => exercise.phaseAudioUrls?.[each]?.[voiceId] ?? exercise.phaseAudioUrl?.[each]
  usePracticeVoice({
    owner: 'breathing',
    status,
    isOn: isVoiceOn,
    line: { id: phase, text: SPOKEN[phase], url: clipOf(phase) },
    ahead: phasesAfter(pattern, phase).map(clipOf),
  })
  return (
    <PracticeFace
      ring={<BreathingRing state={state} status={status} pattern={pattern} onLengthChange={run.setLength} />}
    >
      <div className="mt-7 mb-6 grid gap-1 text-center text-sm">
        {/* Invisible instead of removed, so that the ring doesn't move when the exercise starts. */}
        <p className={cn('tabular-nums', status === 'idle' && 'invisible')}>剩余 {formatMediaClock(remaining)}</p>
        <p className="text-muted-foreground">跟随呼吸节奏，慢慢放松身心</p>
      </div>
      <PracticeButtons status={status} run={run} />
    </PracticeFace>
  )
}
