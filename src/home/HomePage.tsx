import { useAssistantConversation } from '@/chat/engine/useAssistantConversation'
import { ChatView } from '@/chat/screen/ChatView'
import { COMPOSER_DESKTOP_PANEL_WIDTH } from '@/chat/screen/dock/composerSizes'
import { useMessageInAddress } from '@/chat/screen/messages/useMessageInAddress'
import { appRouter } from '@/core/navigation/appRouter'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { JourneyHint } from '@/onboarding/JourneyHint'
import { ActiveTimerCard } from '@/records/planning/focus/ActiveTimerCard'
import { useLaunchReadyStore } from '@/shell/launch/launchReadyStore'
import { useLastPicture } from '@/shell/launch/useLastPicture'
import { PageContainer } from '@/ui/page/PageContainer'
import { HomeAudioMiniPlayer } from './HomeAudioMiniPlayer'
import { HomeHeader } from './HomeHeader'

/** The assistant's own place: the conversation that never ends. */
export function HomePage() {
  const setContentReady = useLaunchReadyStore((store) => store.setContentReady)
  useLastPicture()
  const conversation = useAssistantConversation({ sessionId: DEFAULT_CHAT_SESSION_ID })
  return (
    <main data-theme-page className="relative flex h-full flex-col">
      <HomeHeader onSearch={() => appRouter.push('/search')} />
      {/* On phones the header floats over the page. */}
      <div className="shrink-0 pt-[calc(var(--header-height)+var(--safe-area-top))] not-has-data-surface:hidden tablet:pt-0">
        <JourneyHint page="assistant" />
        <PageContainer maxWidth="desktop" className="grid gap-2 py-2">
          <ActiveTimerCard />
          <HomeAudioMiniPlayer />
        </PageContainer>
      </div>
      <ChatView
        conversation={conversation}
        {...useMessageInAddress()}
        takesRequests
        onReady={setContentReady}
        showHeader={false}
        desktopPanelWidthClass={COMPOSER_DESKTOP_PANEL_WIDTH}
        placeholder="和小汐聊聊你的想法..."
        className="h-full"
      />
    </main>
  )
}
