import type { ReactNode } from 'react'
import { DesktopPageHeader } from './DesktopPageHeader'
import { MobilePageHeader } from './MobilePageHeader'

interface PageHeaderProps {
  title: string
  onBack: () => void
  /** Before the title in wide windows. */
  leading?: ReactNode
  /** Buttons at the right. */
  actions?: ReactNode
  /** Where "back" leads when the page was opened directly; else its usual parent. */
  fallbackPath?: string
  /** Of the phone's title; "flow" lets a long one have the whole bar. */
  titleLayout?: 'center' | 'flow'
}

/** The header of a page below the main ones, on phones and in wide windows. It stays while the page scrolls. */
export const PageHeader = ({ title, onBack, leading, actions, fallbackPath, titleLayout }: PageHeaderProps) => (
  <>
    <MobilePageHeader
      sticky
      title={title}
      titleLayout={titleLayout}
      onBack={onBack}
      fallbackPath={fallbackPath}
      rightContent={actions}
    />
    <DesktopPageHeader sticky title={title} titleAlign="start" onBack={onBack} leading={leading} actions={actions} />
  </>
)
