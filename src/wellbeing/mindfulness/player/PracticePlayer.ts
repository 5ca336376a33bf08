import type { MindfulnessExercise } from '../MindfulnessApi'

export interface PracticePlayerProps {
  exercise: MindfulnessExercise
  /** The length to begin with, in seconds. */
  length: number
  /** Empty where none was chosen. */
  voiceId: string
  isVoiceOn: boolean
  /** A run has started or gone on; it was paused, or has ended. */
  onRunningChange: (isRunning: boolean) => void
}
