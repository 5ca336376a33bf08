import type { ReactNode, Ref } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'

interface PluginFrameProps {
  title: string
  /** What the page is for, in a sentence or two. */
  intro?: string
  /** Buttons at the right of the header. */
  actions?: ReactNode
  /** Where "back" leads from a page that was opened directly. */
  fallback: string
  /** Stand still over the column. */
  tabs?: ReactNode
  /** What scrolls. */
  contentRef?: Ref<HTMLDivElement>
  children: ReactNode
}

/** What a plug-in's pages have in common: their title, the way back and one column that scrolls. */
export function PluginFrame({ title, intro, actions, fallback, tabs, contentRef, children }: PluginFrameProps) {
  const goBack = () => navigateBack(appRouter, { fallback })
  return (
    <PageLayout
      fullHeight
      contentRef={contentRef}
      header={
        <>
          <PageHeader title={title} onBack={goBack} fallbackPath={fallback} actions={actions} />
          {tabs && <PageContainer maxWidth="desktop">{tabs}</PageContainer>}
        </>
      }
    >
      <PageContainer
        maxWidth="desktop"
        className="flex shrink-0 grow flex-col gap-stack pt-2 pb-[calc(var(--safe-area-bottom)+2rem)]"
      >
        {intro && (
          <p className="mb-1 text-sm text-balance wrap-anywhere break-keep text-muted-foreground">
            {intro.replaceAll(' ', '\u00a0')}
          </p>
        )}
        {children}
      </PageContainer>
    </PageLayout>
  )
}
