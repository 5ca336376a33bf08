import type { ReactNode } from 'react'
import type { WorkspacePage } from '@/services/workspaceRecords'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { SegmentedPageHeader } from '@/ui/page/SegmentedPageHeader'

interface WorkspacePageHeaderProps {
  title: string
  /** Shown as tabs. */
  pages: readonly WorkspacePage[]
  pageId: string
  onChange: (pageId: string) => void
  actions: ReactNode
}

export function WorkspacePageHeader({ title, pages, pageId, onChange, actions }: WorkspacePageHeaderProps) {
  if (pages.length)
    return (
      <SegmentedPageHeader
        title={title}
        items={pages.map(({ id, label }) => ({ id, label }))}
        activeId={pageId}
        onChange={onChange}
        ariaLabel={`${title}分段`}
        actions={actions}
      />
    )
  return (
    <>
      <MobilePageHeader sticky title={title} rightContent={actions} />
      <DesktopPageHeader sticky title={title} titleAlign="start" hideTitleWithSidebar actions={actions} />
    </>
  )
}
