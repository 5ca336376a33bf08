import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { queued } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'

export type BreathingPhase = 'inhale' | 'holdIn' | 'exhale' | 'holdOut'

/** The duration of each phase in seconds. */
export type BreathingPattern = Record<BreathingPhase, number>

export interface GuidanceStep {
  /** The text that is shown and spoken. */
  text: string
  duration: number
  audioUrl?: string
  /** The URLs of the recorded text, by voice id. */
  audioUrls?: Partial<Record<string, string>>
}

/** The guidance for a meditation that lasts `minutes`. */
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
  /** All types except "breathing" are played as meditations. */
  type: string
  defaultDuration: number
  breathingPattern?: BreathingPattern
  phaseAudioUrl?: Partial<Record<BreathingPhase, string>>
  phaseAudioUrls?: Partial<Record<BreathingPhase, Partial<Record<string, string>>>>
  steps?: GuidanceStep[]
  durationScripts?: DurationScript[]
  /** The text that is shown during a meditation without steps. */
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
  clientId?: string
  exerciseId: string
  durationSeconds: number
  endedAt: string
}

export type NewRelaxationSession = Omit<RelaxationSession, 'id'> & { clientId: string; type: string }

const EXERCISES = '/psychological/mindfulness'
const SESSIONS = '/psychological/relaxation-sessions'

export const MindfulnessApi = {
  getCatalog: () => apiClient.get<MindfulnessCatalog>(EXERCISES),
  getExercise: (id: string) => apiClient.get<MindfulnessExercise>(`${EXERCISES}/${pathSegment(id)}`),
  getSessions: () => apiClient.get<RelaxationSession[]>(SESSIONS),
  /**
   * A repeated request with the same `clientId` creates no second session. `keepalive` lets the request finish even if
   * the window is being closed.
   */
  recordSession: (session: NewRelaxationSession) =>
    refreshAfter(queued.POST<unknown>(SESSIONS, { body: session, keepalive: true }), 'mindfulness'),
}
