import type { ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { cn } from '@/ui/cn'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'

interface SettingsFrameProps {
  title: string
  /** Buttons at the right of the header. */
  actions?: ReactNode
  /** What the back button does. By default, it opens the previous page. */
  onBack?: () => void
  /** Where the back button leads if the page was opened directly. */
  fallbackPath?: string
  className?: string
  children: ReactNode
}

/** The common layout of settings pages: a title, a back button and one scrolling column. */
export function SettingsFrame(props: SettingsFrameProps) {
  const { title, actions, fallbackPath = '/profile', className, children } = props
  const goBack = props.onBack ?? (() => navigateBack(appRouter, { fallback: fallbackPath }))
  return (
    <PageLayout
      fullHeight
      header={<PageHeader title={title} onBack={goBack} fallbackPath={fallbackPath} actions={actions} />}
    >
      <PageContainer
        maxWidth="desktop"
        className={cn('flex shrink-0 grow flex-col gap-4 pt-2 pb-[calc(var(--safe-area-bottom)+2rem)]', className)}
      >
        {children}
      </PageContainer>
    </PageLayout>
  )
}
