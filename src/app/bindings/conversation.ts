import { forgetOutboxVoices } from '@/chat/engine/voiceMessages/voiceOutbox'
import type { FeatureBindings } from './FeatureBindings'

const voice = () => import('@/chat/readAloud/voicePreferenceTools')

export const conversation: FeatureBindings = {
  deviceTools: {
    set_app_voice_preferences: async () => (await voice()).setVoicePreferences,
    show_app_voice_preferences: async () => (await voice()).describeVoicePreferences,
  },
  cleaners: { 离线语音: forgetOutboxVoices },
}
