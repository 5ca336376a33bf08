import { useChatShareImportStore, useNotesShareImportStore } from '@/chat/engine/attachments/shareImportStores'
import { useChatCardStore } from '@/chat/engine/cards/store'
import { clearAllChatDrafts } from '@/chat/engine/drafts/chatDrafts'
import { useAssistantLaunchStore } from '@/chat/screen/promptSheet/assistantLaunch'
import { useChatHandoffStore } from '@/chat/screen/promptSheet/chatHandoff'
import { endsWithSession, onSessionEnd } from '@/core/session/sessionEnd'
import { deleteHomeSnapshot } from '@/shell/launch/homeSnapshot'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { forgetNavLayout } from '@/shell/navigation/navLayout'
import { forgetRecentRoutes } from '@/shell/palette/recentRoutes'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { clearThemeAssetCache } from '@/shell/theme/themeAssetCache'
import { useThemeStore } from '@/shell/theme/themeStore'

/**
 * Registers what the lower layers delete when a session ends. Called before `restoreLastRun`, which deletes the data of
 * a session that ended just before the browser was killed.
 */
export function registerSessionEndings(): void {
  onSessionEnd('drafts', clearAllChatDrafts)
  onSessionEnd('drafts', forgetOnboardingNames)
  onSessionEnd('theme', () => {
    const theme = useThemeStore.getState()
    if (theme._accountId) clearThemeAssetCache(theme._accountId)
    theme.clearCustom(false)
    useThemeStore.setState({ _accountId: null })
  })
  const shown = [deleteHomeSnapshot, forgetNavLayout, forgetRecentRoutes]
  for (const forget of shown) onSessionEnd('traces', forget)
  onSessionEnd('traces', () => useDetailPaneStore.getState().close())
  endsWithSession(useChatCardStore)
  endsWithSession(useChatHandoffStore)
  endsWithSession(useAssistantLaunchStore)
  endsWithSession(useChatShareImportStore)
  endsWithSession(useNotesShareImportStore)
}

/** Deletes only the names. The progress in the onboarding is kept, because the same user usually signs in again. */
function forgetOnboardingNames(): void {
  const unnamed = { nickname: undefined, roleLabel: undefined, assistantName: undefined }
  useOnboardingStore.getState().updatePreferences(unnamed)
}
