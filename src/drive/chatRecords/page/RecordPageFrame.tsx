/*
 * Puts a header with a back button above a flex column that holds the page's content and keeps it
 * clear of the device's bottom safe area. The children are direct flex items of that column, so
 * one with `m-auto` sits in the middle of the free space.
 */
import type { ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'

interface RecordPageFrameProps {
  title: string
  /** Shown before the title on wide screens. */
  leading?: ReactNode
  /**
   * Handed to `navigateBack` as its fallback. The detail page names the list here, and the list
   * page passes nothing.
   */
  fallbackPath?: string
  children: ReactNode
}

/** The frame of all pages about forwarded conversations. */
export function RecordPageFrame({ title, leading, fallbackPath, children }: RecordPageFrameProps) {
  const goBack = () => navigateBack(appRouter, { fallback: fallbackPath })
  return (
    <PageLayout fullHeight header={<PageHeader title={title} leading={leading} onBack={goBack} />}>
      <PageContainer
        maxWidth="desktop"
        className="flex grow flex-col gap-4 pt-2 pb-[calc(var(--safe-area-bottom)+2rem)] md:pt-4"
      >
        {children}
      </PageContainer>
    </PageLayout>
  )
}
