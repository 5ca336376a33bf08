import { appLogger } from '@/core/log/appLogger'
import type { WorkoutStep } from '@/services/WorkoutApi'
import type { VoiceGuide } from '@/wellbeing/mindfulness/voice/VoiceGuide'

const ANNOUNCEMENT_MS = 6000
const CUE_MS = 1500
/** All of it together, with what a hidden page's timers add. What goes beyond was slept through. */
export const LONGEST_LEAD_IN_S = 15

const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

interface LeadIn {
  voice: VoiceGuide
  step: WorkoutStep
  /** False once the run was paused or moved on: then nothing more is said. */
  isCurrent: () => boolean
  /** 3, 2, 1, then nothing. */
  onCount: (count: number | undefined) => void
}

/** Says what comes, counts down and gives the start. True when the set may begin. */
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
