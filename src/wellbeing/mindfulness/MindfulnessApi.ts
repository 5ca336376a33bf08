import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { makes } from '@/core/http/writes'
import { changing } from '@/localdata/queryCache/recordsChanged'

export type BreathingPhase = 'inhale' | 'holdIn' | 'exhale' | 'holdOut'

/** Seconds of each phase. */
export type BreathingPattern = Record<BreathingPhase, number>

export interface GuidanceStep {
  /** Shown and spoken. */
  text: string
  duration: number
  audioUrl?: string
  /** By the id of a voice. */
  audioUrls?: Partial<Record<string, string>>
}

/** What is said in a run of so many minutes. */
interface DurationScript {
  minutes: number
  steps: GuidanceStep[]
}

export interface MindfulnessExercise {
  id: string
  title: string
  /** An emoji. */
  icon: string
  description: string
  /** All but "breathing" are played as meditations. */
  type: string
  defaultDuration: number
  breathingPattern?: BreathingPattern
  phaseAudioUrl?: Partial<Record<BreathingPhase, string>>
  phaseAudioUrls?: Partial<Record<BreathingPhase, Partial<Record<string, string>>>>
  steps?: GuidanceStep[]
  durationScripts?: DurationScript[]
  /** Shown where there is no step. */
  script?: string
}

export interface GuidanceVoice {
  id: string
  name: string
}

export interface MindfulnessCatalog {
  exercises: MindfulnessExercise[]
  voices?: GuidanceVoice[]
}

export interface RelaxationSession {
  id: string
  exerciseId: string
  durationSeconds: number
  endedAt: string
}

const EXERCISES = '/psychological/mindfulness'
const SESSIONS = '/psychological/relaxation-sessions'

export const MindfulnessApi = {
  getCatalog: () => apiClient.get<MindfulnessCatalog>(EXERCISES),
  getExercise: (id: string) => apiClient.get<MindfulnessExercise>(`${EXERCISES}/${pathSegment(id)}`),
  getSessions: () => apiClient.get<RelaxationSession[]>(SESSIONS),
  /** Arrives also when the window is closed. */
  recordSession: (session: { exerciseId: string; type: string; durationSeconds: number }) =>
    changing(makes.POST<unknown>(SESSIONS, { body: session, keepalive: true }), 'mindfulness'),
}
