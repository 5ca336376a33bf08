import { useEffect, useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { COMPOSER_DESKTOP_PANEL_WIDTH } from '@/chat/screen/dock/composerSizes'
import { useMessageInAddress } from '@/chat/screen/messages/useMessageInAddress'
import { RecordChat } from '@/chat/screen/recordChat/RecordChat'
import { chatSceneOf, useChatSessionContext } from '@/chat/screen/recordChat/useChatSessionContext'
import type { PickedMessages } from '@/chat/screen/ShareableChatView'
import { appRouter } from '@/core/navigation/appRouter'
import { canGoBack } from '@/core/navigation/back'
import { clampAssistantName, useAssistantName } from '@/services/assistantName'
import { useLaunchReadyStore } from '@/shell/launch/launchReadyStore'
import { ChatMessagesSkeleton, ComposerSkeleton } from '@/ui/page/ChatPageSkeleton'
import { PageContainer } from '@/ui/page/PageContainer'
import { HomeHeader } from '../HomeHeader'
import { useAddressPrompt } from '../useAddressPrompt'

const goBack = () => (canGoBack() ? appRouter.back() : appRouter.replace('/'))

/** The chat about a diary, a goal or another topic, such as the star graph. Each session needs its own `key`. */
export function ContextChat({ sessionId }: { sessionId: string }) {
  const scene = new URLSearchParams(useSearch()).get('scene') || chatSceneOf(sessionId)
  return <SceneChat key={scene} sessionId={sessionId} scene={scene} />
}

function SceneChat({ sessionId, scene }: { sessionId: string; scene?: string }) {
  const context = useChatSessionContext(sessionId, scene)
  const name = useAssistantName()
  const place = useMessageInAddress()
  const [picked, setPicked] = useState<PickedMessages>()
  const { isLoading } = context
  const isAboutDiary = sessionId.startsWith('diary:')
  useAddressPrompt({ isActive: !isLoading, scene: isAboutDiary ? null : (scene ?? null) })
  useEffect(() => {
    if (!isLoading) useLaunchReadyStore.getState().setContentReady()
  }, [isLoading])
  return (
    <main data-theme-page className="relative flex h-full flex-col">
      <HomeHeader
        title={(!isAboutDiary && context.title) || clampAssistantName(name)}
        onBack={goBack}
        onSearch={() => appRouter.push('/search?tab=chat')}
        picked={picked}
      />
      {isLoading ? (
        <Waiting />
      ) : (
        <RecordChat
          sessionId={sessionId}
          scene={scene}
          context={context}
          {...place}
          takesRequests
          onStartCall={() => appRouter.push(`/call?sessionId=${encodeURIComponent(sessionId)}`)}
          onSelectionChange={setPicked}
          showHeader={false}
          desktopPanelWidthClass={COMPOSER_DESKTOP_PANEL_WIDTH}
          placeholder={`和${name}聊聊…`}
          className="h-full"
        />
      )}
    </main>
  )
}

/** The placeholder while the record is loading. On phones it leaves space for the header, which is shown already. */
const Waiting = () => (
  <div aria-busy="true" className="flex min-h-0 grow flex-col pb-(--mobile-tabbar-height)">
    <PageContainer
      maxWidth="desktop"
      className="min-h-0 grow overflow-hidden py-4 max-md:pt-[calc(var(--header-height)+var(--safe-area-top)+1rem)]"
    >
      <ChatMessagesSkeleton />
    </PageContainer>
    <ComposerSkeleton />
  </div>
)
