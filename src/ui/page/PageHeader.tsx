import type { ReactNode } from 'react'
import { DesktopPageHeader } from './DesktopPageHeader'
import { MobilePageHeader } from './MobilePageHeader'

interface PageHeaderProps {
  title: string
  /** Must also work if the page was opened directly, as `navigateBack` does. */
  onBack: () => void
  /** Shown before the title, but only in wide windows. */
  leading?: ReactNode
  /** Buttons at the right. */
  actions?: ReactNode
  /** The position of the title on phones. With "flow" a long title can use the whole bar. */
  titleLayout?: 'center' | 'flow'
}

/** The header of a subpage, on phones and in wide windows. It stays visible while the page scrolls. */
export const PageHeader = ({ title, onBack, leading, actions, titleLayout }: PageHeaderProps) => (
  <>
    <MobilePageHeader sticky title={title} titleLayout={titleLayout} onBack={onBack} rightContent={actions} />
    <DesktopPageHeader sticky title={title} titleAlign="start" onBack={onBack} leading={leading} actions={actions} />
  </>
)
