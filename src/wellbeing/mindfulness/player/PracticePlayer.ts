import type { MindfulnessExercise } from '../MindfulnessApi'

export interface PracticePlayerProps {
  exercise: MindfulnessExercise
  /** The initial duration in seconds. */
  length: number
  /** An empty string if the user hasn't chosen a voice. */
  voiceId: string
  isVoiceOn: boolean
  /** Called when a run starts, resumes, is paused or ends. */
  onRunningChange: (isRunning: boolean) => void
}
