import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { DesktopPageHeader } from './DesktopPageHeader'
import { HeaderBar } from './HeaderBar'
import { HeaderIconButton } from './HeaderIconButton'
import { HeaderTitle } from './HeaderTitle'
import { SegmentTabs, type SegmentTabsProps } from './SegmentTabs'

interface SegmentedPageHeaderProps<Id extends string> extends Omit<SegmentTabsProps<Id>, 'className'> {
  title: string
  showBack?: boolean
  backFallbackPath?: string
  actions?: ReactNode
  /** Where wide windows offer other actions. */
  desktopActions?: ReactNode
}

/** The header of pages in segments, for every width: title and actions, the tabs below them. */
export function SegmentedPageHeader<Id extends string>(props: SegmentedPageHeaderProps<Id>) {
  const { title, showBack = false, backFallbackPath, actions, desktopActions = actions, ...tabs } = props
  const goBack = () => navigateBack(appRouter, { fallback: backFallbackPath })

  // One of the two, never both: actions may hold sheets and uploads of their own.
  if (useLayoutMode().modeByWidth !== 'phone')
    return (
      <DesktopPageHeader
        sticky
        title={title}
        titleAlign="start"
        onBack={showBack ? goBack : undefined}
        actions={desktopActions}
        secondRow={<SegmentTabs {...tabs} />}
      />
    )

  return (
    <HeaderBar sticky hasOfflineStrip>
      <div className="flex h-header items-center gap-1 px-1.5">
        {showBack && (
          <HeaderIconButton ariaLabel="返回" onClick={goBack}>
            <ArrowLeft />
          </HeaderIconButton>
        )}
        <HeaderTitle
          title={title}
          align="start"
          className={showBack ? '' : 'pl-[calc(var(--gutter)-.375rem)] text-xl'}
        />
        <div className="flex shrink-0 items-center gap-1">{actions}</div>
      </div>
      <SegmentTabs {...tabs} className="px-gutter" />
    </HeaderBar>
  )
}
