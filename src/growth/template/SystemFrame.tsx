/*
 * Provides the frame for the growth pages: a themed wrapper, the page headers, and a column for
 * the content. The colours come from the chosen template and are set on the outermost element, so
 * that everything inside can use them. A separate component shows a centred spinner with its label
 * during loading.
 */
import type { CSSProperties, ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import type { GrowthTemplate } from './growthTemplates'
import { growthTheme } from './growthTheme'

interface SystemFrameProps {
  template: GrowthTemplate
  title: string
  subtitle?: string
  actions?: ReactNode
  /** The position of the title on phones. Use "start" if the actions are wide. */
  titleLayout?: 'start' | 'flow'
  children: ReactNode
}

/**
 * Defined outside the component, so both headers receive the same function on each render.
 */
const goBack = () => navigateBack(appRouter)

/** The common layout of the growth system's pages, in the colours of the chosen system. */
export function SystemFrame({ template, title, subtitle, actions, titleLayout = 'flow', children }: SystemFrameProps) {
  // The phone header gets no separate subtitle, so the subtitle becomes a second, smaller line of
  // its title. The desktop header receives the two separately.
  const phoneTitle = (
    <>
      {title}
      {subtitle && <span className="block truncate text-2xs font-normal text-muted-foreground">{subtitle}</span>}
    </>
  )
  // The page background is passed as a custom property, which plain CSSProperties doesn't know,
  // hence the cast. Both headers are given the same actions and back function, so a change to one
  // usually belongs in the other too.
  return (
    <div {...growthTheme(template, { '--grown-page': template.theme.pageBg } as CSSProperties)} className="grown">
      <PageLayout
        fullHeight
        className="grown-page"
        header={
          <>
            <MobilePageHeader
              sticky
              title={phoneTitle}
              titleLayout={titleLayout}
              onBack={goBack}
              rightContent={actions}
            />
            <DesktopPageHeader
              sticky
              title={title}
              subtitle={subtitle}
              titleAlign="start"
              onBack={goBack}
              actions={actions}
            />
          </>
        }
      >
        <PageContainer
          maxWidth="desktop"
          className="flex shrink-0 grow flex-col gap-section pt-3 pb-[calc(var(--safe-area-bottom)+2rem)]"
        >
          {children}
        </PageContainer>
      </PageLayout>
    </div>
  )
}

/**
 * The label is passed to the spinner and also shown as text below it.
 */
export const SystemLoading = ({ label }: { label: string }) => (
  <div className="m-auto grid justify-items-center gap-3 text-sm text-muted-foreground">
    <Spinner label={label} />
    {label}
  </div>
)
