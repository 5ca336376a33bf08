import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { apiClient } from '@/core/http/apiClient'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { queries } from '@/core/http/writes'
import { deviceStorage, followOtherTabs } from '@/core/storage/deviceStorage'
import { base64ToBytes } from '@/core/text/base64'

export interface TtsVoice {
  id: string
  name: string
  gender: 'female' | 'male'
  category: string
  categoryLabel: string
  description?: string
  /** How lively the voice sounds. Not shown if 0 or missing. */
  vitality?: number
}

export interface TtsVoiceOptions {
  voices: TtsVoice[]
  categories?: { key: string; label: string; count: number }[]
  defaultVoiceId: string
}

/** A ready-made recording of one voice at one speed. */
export interface TtsPreviewSample {
  voiceId: string
  speechRate: number
  url: string
}

export interface SpeechRequest {
  text: string
  /** Tells the server which feature uses the speech, for example "chat_read" for messages that are read aloud. */
  scene?: string
  voiceId?: string
  speechRate?: number
}

export const getTtsVoiceOptions = async (): Promise<TtsVoiceOptions> =>
  unwrapData(await typedApiClient.GET<TtsVoiceOptions>('/ai/voice/tts/options'))

export async function getTtsPreviewSamples(): Promise<TtsPreviewSample[]> {
  const answer = await apiClient.get<{ samples?: TtsPreviewSample[] } | undefined>('/ai/voice/tts/preview-samples')
  return answer?.samples ?? []
}

/** Converts a text to speech. Returns an object URL, which the caller has to revoke after use. */
export async function synthesizeSpeech({ text, scene, voiceId, speechRate }: SpeechRequest): Promise<string> {
  const spoken = text.trim()
  if (!spoken) throw new Error('没有可合成的文字')
  const body = {
    text: spoken,
    ...(scene && { scene }),
    ...(voiceId && { voiceId }),
    ...(speechRate !== undefined && { speechRate }),
  }
  const { audioBase64 } = unwrapData(await queries.POST<{ audioBase64?: string }>('/ai/voice/tts', { body }))
  if (!audioBase64) throw new Error('语音合成失败：响应缺少音频数据')
  const bytes = base64ToBytes(audioBase64)
  return URL.createObjectURL(new Blob([bytes], { type: 'audio/mpeg' }))
}

interface VoiceChoice {
  voiceId: string
  /** An offset in the server's units; 0 is the normal speed. */
  speechRate: number
}

interface TtsVoiceStore extends VoiceChoice {
  setVoiceId: (voiceId: string) => void
  setSpeechRate: (speechRate: number) => void
}

const DEFAULT_VOICE: VoiceChoice = { voiceId: 'zhixingnv', speechRate: 0 }

/** The voice that reads aloud on this device. */
export const useTtsVoiceStore = create<TtsVoiceStore>()(
  persist(
    (set) => ({
      ...DEFAULT_VOICE,
      setVoiceId: (voiceId) => set({ voiceId }),
      setSpeechRate: (speechRate) => set({ speechRate }),
    }),
    {
      name: 'velmorine-tts-voice',
      storage: deviceStorage,
      version: 1,
      // Other versions of the app stored ids of voices that no longer exist, so the default voice replaces them.
      migrate: () => DEFAULT_VOICE,
      partialize: ({ voiceId, speechRate }) => ({ voiceId, speechRate }),
    },
  ),
)
followOtherTabs(useTtsVoiceStore)
