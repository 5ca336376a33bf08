import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

export const settings: FeatureBindings = {
  pages: {
    '/assistant-settings': page(() => import('@/settings/assistant/AssistantSettingsPage'), 'AssistantSettingsPage'),
    '/assistant-settings/companion-motions': page(
      () => import('@/settings/assistant/motions/CompanionMotionsPage'),
      'CompanionMotionsPage',
    ),
    '/message-cards': page(() => import('@/settings/cardGallery/MessageCardsPage'), 'MessageCardsPage'),
    '/profile': page(() => import('@/settings/profile/ProfilePage'), 'ProfilePage'),
    '/profile/security': page(() => import('@/settings/security/ProfileSecurityPage'), 'ProfileSecurityPage'),
    '/profile/nav-layout': page(() => import('@/settings/navigation/NavLayoutSettingsPage'), 'NavLayoutSettingsPage'),
    '/profile/theme': page(() => import('@/settings/theme/ThemePage'), 'ThemePage'),
    '/profile/storage': page(() => import('@/settings/storage/StorageManagementPage'), 'StorageManagementPage'),
    '/profile/info': page(() => import('@/settings/info/ProfileInfoPage'), 'ProfileInfoPage'),
    '/profile/soul': page(() => import('@/settings/soul/SoulProfilePage'), 'SoulProfilePage'),
    '/profile/deletion': page(() => import('@/settings/deletion/AccountDeletionPage'), 'AccountDeletionPage'),
    '/profile/task-permissions': page(
      () => import('@/settings/permissions/RemoteJobPermissionsPage'),
      'RemoteJobPermissionsPage',
    ),
    '/profile/ringtone': page(() => import('@/settings/reminders/RingtoneSettingsPage'), 'RingtoneSettingsPage'),
    '/profile/voice-settings': page(() => import('@/settings/voice/TtsVoiceSettingsPage'), 'TtsVoiceSettingsPage'),
    '/profile/export': page(() => import('@/settings/export/ExportPage'), 'ExportPage'),
    '/profile/platform': page(() => import('@/settings/platform/PlatformPage'), 'PlatformPage'),
    '/profile/feedback': page(() => import('@/settings/feedback/FeedbackPage'), 'FeedbackPage'),
    '/profile/more-settings': page(() => import('@/settings/more/ProfileMoreSettingsPage'), 'ProfileMoreSettingsPage'),
    '/trash': page(() => import('@/settings/trash/TrashPage'), 'TrashPage'),
  },
  outboxSenders: {
    'assistant-settings': async () => (await import('@/services/assistantSettingsRecord')).sendAssistantSettings,
  },
  deviceTools: {
    undo_app_theme_on_device: async () => (await import('@/shell/theme/undoThemeTool')).undoTheme,
  },
}
