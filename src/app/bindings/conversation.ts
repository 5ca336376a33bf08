/*
 * Provides the voice preference tools, the screenshot hint, the long-message field and the cleaner
 * for offline recordings. The preloads are added as soon as this module is imported, ahead of
 * those already in the list, whereas the text field is set only when bindFeatures calls bind.
 */
import { richText } from '@/chat/screen/composer/editor/richTextArea'
import type { FeatureBindings } from './FeatureBindings'
import { PAGE_PRELOADS, part } from './lazyParts'

/**
 * Shared by both tools; the module is loaded once, at the first use of either.
 */
const voice = () => import('@/chat/readAloud/voicePreferenceTools')

// Without a link, too, a message has its menu, and what is recorded then can be heard.
PAGE_PRELOADS.unshift(
  () => import('@/chat/screen/messages/menu/MessageTools'),
  () => import('@/chat/cards/content/VoiceMessageContent'),
)

export const conversation: FeatureBindings = {
  deviceTools: {
    set_app_voice_preferences: async () => (await voice()).setVoicePreferences,
    show_app_voice_preferences: async () => (await voice()).describeVoicePreferences,
  },
  hosts: [part(() => import('@/chat/screen/composer/offers/ScreenshotHint'), 'ScreenshotHintStart')],
  bind: () => {
    richText.Area = part(() => import('./MessageTextArea'), 'MessageTextArea')
  },
  cleaners: {
    离线语音: async (userId) => (await import('@/chat/engine/voiceMessages/voiceOutbox')).forgetOutboxVoices(userId),
  },
}
