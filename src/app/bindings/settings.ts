import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

export const settings: FeatureBindings = {
  pages: {
    '/profile': page(() => import('@/settings/profile/ProfilePage'), 'ProfilePage'),
    '/profile/security': page(() => import('@/settings/security/ProfileSecurityPage'), 'ProfileSecurityPage'),
    '/profile/nav-layout': page(() => import('@/settings/navigation/NavLayoutSettingsPage'), 'NavLayoutSettingsPage'),
    '/profile/theme': page(() => import('@/settings/theme/ThemePage'), 'ThemePage'),
    '/profile/storage': page(() => import('@/settings/storage/StorageManagementPage'), 'StorageManagementPage'),
    '/trash': page(() => import('@/settings/trash/TrashPage'), 'TrashPage'),
  },
  deviceTools: {
    undo_app_theme_on_device: async () => (await import('@/shell/theme/undoThemeTool')).undoTheme,
  },
}
