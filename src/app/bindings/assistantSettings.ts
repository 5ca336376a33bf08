import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

export const assistantSettings: FeatureBindings = {
  pages: {
    '/assistant-settings': page(() => import('@/settings/assistant/AssistantSettingsPage'), 'AssistantSettingsPage'),
  },
  outboxSenders: {
    'assistant-settings': async () => (await import('@/services/assistantSettingsRecord')).sendAssistantSettings,
  },
}
