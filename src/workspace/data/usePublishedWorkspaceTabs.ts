import { useLayoutEffect } from 'react'
import type { WorkspacePage } from '@/services/workspaceRecords'
import { useSidebarSources } from '@/shell/navigation/sidebarSources'

interface WorkspaceTabs {
  /** The owner's user id. Without it the sidebar shows no pages. */
  account?: string
  pages: readonly WorkspacePage[]
  /** True for a draft, preview or template. The sidebar shows their pages only while the workspace is open. */
  temporary: boolean
}

/** Lists the workspace's pages in the sidebar. Uses a layout effect, so that it never shows outdated pages. */
export function usePublishedWorkspaceTabs({ account, pages, temporary }: WorkspaceTabs): void {
  const key = JSON.stringify(pages.map(({ id, label }) => ({ id, label })))
  useLayoutEffect(() => {
    const tabs = JSON.parse(key) as { id: string; label: string }[]
    useSidebarSources.setState({
      workspace: account && tabs.length ? { userId: account, pages: tabs, temporary } : null,
    })
    return () => useSidebarSources.setState({ workspace: null })
  }, [account, key, temporary])
}
