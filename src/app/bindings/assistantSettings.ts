/*
 * Provides the assistant's settings pages and the sender for settings changed offline. The
 * sender's key must equal the entity name of those writes, or they would not find it.
 */
import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

export const assistantSettings: FeatureBindings = {
  pages: {
    '/assistant-settings': page(() => import('@/settings/assistant/AssistantSettingsPage'), 'AssistantSettingsPage'),
    '/assistant-settings/companion-motions': page(
      () => import('@/settings/assistant/motions/CompanionMotionsPage'),
      'CompanionMotionsPage',
    ),
  },
  outboxSenders: {
    'assistant-settings': async () => (await import('@/services/assistantSettingsRecord')).sendAssistantSettings,
  },
}
