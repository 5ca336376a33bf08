import { useEffect } from 'react'
import { COMPOSER_DESKTOP_PANEL_WIDTH } from '@/chat/screen/dock/composerSizes'
import { useMessageInAddress } from '@/chat/screen/messages/useMessageInAddress'
import { RecordChat } from '@/chat/screen/recordChat/RecordChat'
import { chatSceneOf, useChatSessionContext } from '@/chat/screen/recordChat/useChatSessionContext'
import { appRouter } from '@/core/navigation/appRouter'
import { canGoBack } from '@/core/navigation/back'
import { clampAssistantName, useAssistantName } from '@/services/assistantName'
import { useLaunchReadyStore } from '@/shell/launch/launchReadyStore'
import { ChatPageSkeleton } from '@/ui/page/ChatPageSkeleton'
import { HomeHeader } from '../HomeHeader'
import { useAddressPrompt } from '../useAddressPrompt'

const goBack = () => (canGoBack() ? appRouter.back() : appRouter.replace('/'))

/** The conversation about one diary, goal or scene. Each needs a key of its own. */
export function ContextChat({ sessionId }: { sessionId: string }) {
  const scene = chatSceneOf(sessionId)
  const context = useChatSessionContext(sessionId)
  const name = useAssistantName()
  const place = useMessageInAddress()
  const { isLoading } = context
  useAddressPrompt({ isActive: !isLoading, scene: scene === 'diary' ? 'none' : (scene ?? 'none') })
  useEffect(() => {
    if (!isLoading) useLaunchReadyStore.getState().setContentReady()
  }, [isLoading])
  return (
    <main data-theme-page className="relative flex h-full flex-col">
      <HomeHeader
        title={scene && scene !== 'diary' ? context.title : clampAssistantName(name)}
        onBack={goBack}
        onSearch={() => appRouter.push('/search?tab=chat')}
      />
      {isLoading ? (
        <ChatPageSkeleton />
      ) : (
        <RecordChat
          sessionId={sessionId}
          context={context}
          {...place}
          takesRequests
          showHeader={false}
          desktopPanelWidthClass={COMPOSER_DESKTOP_PANEL_WIDTH}
          placeholder={`和${name}聊聊…`}
          className="h-full"
        />
      )}
    </main>
  )
}
