import { appLogger } from '@/core/log/appLogger'
import type { WorkoutStep } from '@/services/WorkoutApi'
import type { VoiceGuide } from '@/wellbeing/mindfulness/voice/VoiceGuide'

const ANNOUNCEMENT_MS = 6000
const CUE_MS = 1500
/**
 * The announcement and countdown never take longer than this, even if the page is hidden and timers are delayed. If
 * more time has passed, the phone was asleep, and the workout skips the time that was missed.
 */
export const MAX_LEAD_IN_SECONDS = 15

const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

interface LeadIn {
  voice: VoiceGuide
  step: WorkoutStep
  /** Returns false if the announcement must stop, for example because the user has paused the workout. */
  isCurrent: () => boolean
  /** Called with 3, 2, 1 and finally undefined. */
  onCount: (count: number | undefined) => void
}

/** Announces the step, counts down and plays the start signal. Resolves to true if the set may start. */
export async function leadIn({ voice, step, isCurrent, onCount }: LeadIn): Promise<boolean> {
  if (step.voiceUrl)
    await Promise.race([voice.speak(step.voiceText?.trim() || step.title, step.voiceUrl), wait(ANNOUNCEMENT_MS)])
  else appLogger.warn('[Workout] 动作播报音频缺失（voiceUrl 为空），本次不播报', { title: step.title })
  for (const count of [3, 2, 1]) {
    if (!isCurrent()) return false
    onCount(count)
    void voice.speakCount(String(count))
    await wait(1000)
  }
  if (!isCurrent()) return false
  onCount(undefined)
  await Promise.race([voice.speakCue('start'), wait(CUE_MS)])
  return isCurrent()
}
