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
  /** Replaces `actions` in wide windows. */
  desktopActions?: ReactNode
}

/** The header of a page with segments, for every window width: title and actions, with the tabs below. */
export function SegmentedPageHeader<Id extends string>(props: SegmentedPageHeaderProps<Id>) {
  const { title, showBack = false, backFallbackPath, actions, desktopActions = actions, ...tabs } = props
  const goBack = () => navigateBack(appRouter, { fallback: backFallbackPath })

  // Only one of the two headers is rendered, because `actions` may contain sheets and uploads, which must not exist
  // twice.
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
