import { useLayoutEffect } from 'react'
import type { WorkspacePage } from '@/services/workspaceRecords'
import { useSidebarSources } from '@/shell/navigation/sidebarSources'

interface WorkspaceTabs {
  /** Whose pages they are; without one the sidebar shows none. */
  account?: string
  pages: readonly WorkspacePage[]
  /** Of a trial, a preview or a draft: they leave the sidebar with the page. */
  temporary: boolean
}

/** Gives the sidebar the workspace's pages, before the screen is painted. */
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
