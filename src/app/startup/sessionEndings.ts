import { onSessionEnd } from '@/auth/sessionEnd'
import { useChatCardStore } from '@/chat/engine/cards/store'
import { clearAllChatDrafts } from '@/chat/engine/drafts/chatDrafts'
import { chatHistoryCache } from '@/chat/engine/history/chatHistoryCache'
import { useUiBlockStore } from '@/chat/engine/messages/uiBlockStore'
import { forgetAssistantName } from '@/services/assistantName'
import { forgetLastPicture } from '@/shell/launch/lastPicture'
import { forgetNavLayout } from '@/shell/navigation/navLayout'
import { forgetRecentRoutes } from '@/shell/palette/recentRoutes'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { clearThemeAssetCache } from '@/shell/theme/themeAssetCache'
import { useThemeStore } from '@/shell/theme/themeStore'

/** What goes with the session. Registered before anything is drawn: an earlier run may have left something. */
export function registerSessionEndings(): void {
  onSessionEnd('drafts', () => {
    clearAllChatDrafts()
    forgetRecentRoutes()
  })
  onSessionEnd('theme', () => {
    const theme = useThemeStore.getState()
    if (theme._accountId) clearThemeAssetCache(theme._accountId)
    theme.clearCustom(false)
    useThemeStore.setState({ _accountId: null })
    forgetWhatWasShown()
  })
}

/** Nothing that the last user saw may flash up for the next. */
function forgetWhatWasShown(): void {
  forgetLastPicture()
  chatHistoryCache.clear()
  useChatCardStore.getState().clear()
  useUiBlockStore.getState().clear()
  useDetailPaneStore.getState().close()
  forgetAssistantName()
  forgetNavLayout()
}
