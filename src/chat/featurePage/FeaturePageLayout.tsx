import { Suspense, type ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { ChatDockPanel } from '@/ui/page/ChatDockPanel'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import type { FeatureChatProps } from './FeatureChat'

interface FeaturePageLayoutProps extends Pick<FeatureChatProps, 'scene' | 'scrollContainerRef'> {
  title: string
  subtitle?: string
  children?: ReactNode
  /** Shows a spinner instead of the content. */
  isLoading?: boolean
  /** Shown above the composer, or at the bottom of the page if there is no composer. */
  quickActions?: ReactNode
  headerRightSlot?: ReactNode
  onSearchClick?: () => void
  showSearchButton?: boolean
  /** Shows the conversation about this page above the page's content. */
  showChatHistory?: boolean
  /** Shows a composer. The conversation is then always shown too, so that the user sees the sent message. */
  showChatInput?: boolean
}

/** Loaded only by pages with a chat. If its code can't be loaded, the page is shown without the chat. */
const FeatureChat = lazyWithFallback(
  async () => (await import('./FeatureChat')).FeatureChat,
  ({ children, scrollContainerRef }: FeatureChatProps) => (
    <div ref={scrollContainerRef} className="min-h-0 grow overflow-y-auto">
      {children}
    </div>
  ),
)

/**
 * The frame of pages that list records of one type: a header, a scrollable column, and optionally a chat about the
 * page.
 */
export function FeaturePageLayout(props: FeaturePageLayoutProps) {
  const { title, subtitle, headerRightSlot, quickActions, scene, scrollContainerRef } = props
  const { showSearchButton = true, showChatHistory = true, showChatInput = true } = props
  const hasChat = showChatHistory || showChatInput
  const content = props.isLoading ? (
    <div className="grid grow place-items-center py-10">
      <Spinner className="text-muted-foreground" />
    </div>
  ) : (
    props.children
  )
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobileTabHeader
            sticky
            title={title}
            subtitle={subtitle}
            onSearchClick={props.onSearchClick}
            showRightButtons={showSearchButton}
            rightSlot={headerRightSlot}
          />
          <DesktopPageHeader
            sticky
            title={title}
            subtitle={subtitle}
            titleAlign="start"
            onBack={() => navigateBack(appRouter)}
            actions={
              headerRightSlot ??
              (showSearchButton && props.onSearchClick && <HeaderSearchButton onClick={props.onSearchClick} />)
            }
          />
        </>
      }
      contentRef={hasChat ? undefined : scrollContainerRef}
      contentClassName={hasChat ? 'overflow-hidden' : undefined}
    >
      {hasChat ? (
        <Suspense fallback={<Spinner className="m-auto text-muted-foreground" />}>
          <FeatureChat
            scene={scene}
            hasInput={showChatInput}
            quickActions={quickActions}
            scrollContainerRef={scrollContainerRef}
          >
            {content}
          </FeatureChat>
        </Suspense>
      ) : (
        <PageContainer maxWidth="desktop" className="flex grow flex-col">
          {content}
        </PageContainer>
      )}
      {!showChatInput && quickActions && <ChatDockPanel>{quickActions}</ChatDockPanel>}
    </PageLayout>
  )
}
