import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import type { ChatCardData } from '@/chat/engine/cards/types'
import { endsWithSession } from '@/core/session/sessionEnd'
import type { CallTurn } from '@/services/AiApi'
import type { CallVoiceLevels } from '../sound/CallAudioEngine'

export interface CallToolItem {
  callId: string
  name: string
  phase: 'running' | 'done' | 'error'
  card?: ChatCardData
  /** An operation that waits for the user's approval. */
  approvalId?: string
  error?: unknown
}

export interface CallState {
  /** "idle" until the server is ready, "ended" as soon as the call is being closed. */
  status: 'idle' | 'calling' | 'ended'
  durationSec: number
  muted: boolean
  /** Access was denied, or the microphone was unplugged: the user can't be heard. */
  isMicrophoneGone: boolean
  speakerOn: boolean
  voiceLevels: CallVoiceLevels
  /** What the user is saying, as far as it was recognised. */
  userAsr: string
  /** The part of the answer that has arrived so far. */
  assistantText: string
  isAssistantSpeaking: boolean
  isThinking: boolean
  transcript: readonly CallTurn[]
  toolItems: readonly CallToolItem[]
  error?: string
}

const NEW_CALL: CallState = {
  status: 'idle',
  durationSec: 0,
  muted: false,
  isMicrophoneGone: false,
  speakerOn: true,
  voiceLevels: { microphone: 0, playback: 0 },
  userAsr: '',
  assistantText: '',
  isAssistantSpeaking: false,
  isThinking: false,
  transcript: [],
  toolItems: [],
}

/** The current call. There is at most one. */
export const CallStore = createStore<CallState>(() => NEW_CALL)
endsWithSession(CallStore)

export const useCall = <Value>(select: (state: CallState) => Value): Value => useStore(CallStore, select)

/** The voice levels arrive sixteen times a second, but the store is only updated if one of them has changed. */
export function setVoiceLevels(levels: CallVoiceLevels): void {
  const { microphone, playback } = CallStore.getState().voiceLevels
  if (microphone !== levels.microphone || playback !== levels.playback) CallStore.setState({ voiceLevels: levels })
}

/** Appends a turn, unless it has no text. */
export function withTurn(turns: readonly CallTurn[], role: CallTurn['role'], words: string): readonly CallTurn[] {
  const content = words.trim()
  return content ? [...turns, { role, content }] : turns
}
