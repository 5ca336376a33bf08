import type { ReactNode, Ref } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'

interface PluginFrameProps {
  title: string
  /** One or two sentences about the page's purpose. */
  intro?: string
  /** Buttons at the right of the header. */
  actions?: ReactNode
  /** Where the back button leads if the page was opened directly. */
  fallback: string
  /** Tabs below the header, which don't scroll with the content. */
  tabs?: ReactNode
  /** The scrolling element. */
  contentRef?: Ref<HTMLDivElement>
  children: ReactNode
}

/** The common layout of plug-in pages: a title, a back button and one scrolling column. */
export function PluginFrame({ title, intro, actions, fallback, tabs, contentRef, children }: PluginFrameProps) {
  const goBack = () => navigateBack(appRouter, { fallback })
  return (
    <PageLayout
      fullHeight
      contentRef={contentRef}
      header={
        <>
          <PageHeader title={title} onBack={goBack} actions={actions} />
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
