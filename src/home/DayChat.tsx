import { Suspense, useEffect, useState } from 'react'
import type { Conversation } from '@/chat/engine/Conversation'
import { useAssistantConversation } from '@/chat/engine/useAssistantConversation'
import { PREPENDED_MESSAGE_ANCHOR } from '@/chat/screen/banners'
import { COMPOSER_DESKTOP_PANEL_WIDTH } from '@/chat/screen/dock/composerSizes'
import { useMessageInAddress } from '@/chat/screen/messages/useMessageInAddress'
import { ShareableChatView, type PickedMessages } from '@/chat/screen/ShareableChatView'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { isNativeApp } from '@/core/platform/platform'
import { FirstNoteHint } from '@/onboarding/FirstNoteHint'
import { clampAssistantName, useAssistantName } from '@/services/assistantName'
import { markGreetingsRead } from '@/services/notices/unreadGreetings'
import { useLaunchReadyStore } from '@/shell/launch/launchReadyStore'
import { ChatMessagesSkeleton } from '@/ui/page/ChatPageSkeleton'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { DayBlock } from './day/DayBlock'
import { todayIndex } from './day/todayIndex'
import { useBreakthroughCard } from './day/useBreakthroughCard'
import { useHomeDay } from './dayStart'
import { GroupChatCarryOverBanner, useCarriedGroup } from './GroupChatCarryOverBanner'
import { HomeHeader } from './HomeHeader'
import { useAddressPrompt } from './useAddressPrompt'
import { usePrependedReview } from './usePrependedReview'

const NotificationPermissionPrompt = lazyWithFallback(
  async () => (await import('./NotificationPermissionPrompt')).NotificationPermissionPrompt,
)

/** Shown until the messages are loaded. It looks like `ChatPageSkeleton`, which is shown before, so nothing moves. */
const WAITING = (
  <div className="mb-auto">
    <ChatMessagesSkeleton />
  </div>
)

/** The main chat with the assistant. Today's cards are shown where today begins. */
export function DayChat() {
  const { pageActive, visible } = usePageActivity()
  const conversation: Conversation = {
    ...useAssistantConversation({ sessionId: DEFAULT_CHAT_SESSION_ID }),
    // Messages of the main chat can't be edited, and skills are only offered in chats about a single record.
    editMessage: undefined,
    takesSkills: false,
  }
  const name = useAssistantName()
  const place = useMessageInAddress()
  const groupName = useCarriedGroup()
  const [picked, setPicked] = useState<PickedMessages>()
  useAddressPrompt({ isActive: pageActive })
  useBreakthroughCard(conversation)
  useEffect(() => {
    if (!visible) return
    markGreetingsRead()
    // Called again when the user leaves: greetings that arrived while the chat was visible have been read too.
    return markGreetingsRead
  }, [visible])

  const { messages } = conversation
  const { today, openedOn, openingDay } = useHomeDay({ isVisible: visible, messageCount: messages.length })
  const review = usePrependedReview(pageActive)
  const dayAnchor = openingDay && `[data-chat-scroll-anchor="${openingDay}"]`
  const hint = (
    <div className="-mx-gutter empty:hidden">
      <FirstNoteHint />
    </div>
  )
  const dayIndex = todayIndex(messages, today, openedOn)
  return (
    <main data-theme-page className="relative flex h-full flex-col">
      <HomeHeader title={clampAssistantName(name)} onSearch={() => appRouter.push('/search')} picked={picked} />
      {groupName && (
        // On phones the header floats over the page, so the banner needs space above it.
        <div className="pt-[calc(var(--header-height)+var(--safe-area-top))] tablet:pt-0">
          <GroupChatCarryOverBanner groupName={groupName} />
        </div>
      )}
      <ShareableChatView
        conversation={conversation}
        {...(pageActive && place)}
        initialScrollAnchorSelector={review ? PREPENDED_MESSAGE_ANCHOR : dayAnchor}
        prependedBotMessage={review}
        renderBeforeMessage={(message) => dayIndex > 0 && message === messages[0] && hint}
        renderBetween={{
          index: dayIndex,
          node: (
            <>
              {dayIndex === 0 && hint}
              <DayBlock today={today} />
            </>
          ),
        }}
        emptySlot={<p className="py-6 text-center text-sm text-muted-foreground">还没有聊过，在下面输入第一句吧</p>}
        loadingSlot={WAITING}
        takesRequests
        onSelectionChange={setPicked}
        onReady={useLaunchReadyStore.getState().setContentReady}
        showHeader={false}
        desktopPanelWidthClass={COMPOSER_DESKTOP_PANEL_WIDTH}
        placeholder={`和${name}聊聊…`}
        className="h-full"
      />
      {pageActive && !conversation.isInitializing && isNativeApp() && (
        <Suspense>
          <NotificationPermissionPrompt />
        </Suspense>
      )}
    </main>
  )
}
