/*
 * Decides what stands in place of the files when a tab has none. The checks run from the least
 * certain state to the most certain: still loading, failed, possibly more to come, and only then
 * empty. Folders count as content, so with folders on screen neither the placeholder nor the empty
 * text appears. In a mixed tab inside a folder, `WebPagesHint` has the last word.
 */
import type { ReactNode } from 'react'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { Button } from '@/ui/form/Button'
import { VelmorineDrive } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Skeleton } from '@/ui/page/Skeleton'
import { DriveGrid } from '../files/DriveGrid'
import type { MediaLook } from './MediaLook'
import type { DriveTabProps, MediaList } from './MediaTab'

interface EmptyTabContentProps {
  tab: DriveTabProps
  look: MediaLook
  list: MediaList
}

/** What a tab without files shows: a placeholder while loading, an error, or that there are none. */
export function EmptyTabContent({ tab, look, list }: EmptyTabContentProps) {
  const { space, folderId, folders, isLoadingFolders, onRetryFolders, picker } = tab
  // Files and folders load separately. Folders that are already there stay alone on screen while
  // the files are loading.
  if (list.loading || isLoadingFolders) return folders?.length ? null : <LoadingTiles />
  // `onRetryFolders` doubles as the sign that loading the folders failed, so an error shows even
  // if the file list itself loaded well.
  if (list.hasFailed || onRetryFolders) {
    const isAway = list.isOffline || shouldUseLocalFallback(list.failure)
    // Retries both sources, since either may have failed.
    const retry = () => {
      void list.refresh()
      onRetryFolders?.()
    }
    return <LoadFailed title="列表加载失败" message={isAway ? '网络不可用，且该列表还没有缓存' : ''} onRetry={retry} />
  }
  // With `hasMore`, an empty list isn't final yet, so it would be too early to say that there are
  // no files.
  if (folders?.length || list.hasMore) return null
  const nothing = (
    <EmptyState
      icon={VelmorineDrive}
      title={`暂无${look.noun}`}
      hint={space.isPrivate ? look.emptyInVault : look.empty}
      action={!picker && !space.isPrivate && look.emptyAction}
    />
  )
  // At the top level `folderId` is null, so the hint is skipped. As a component of its own, it
  // requests the web pages only when this point is reached.
  return look.mixes && folderId ? <WebPagesHint tab={tab}>{nothing}</WebPagesHint> : nothing
}

/**
 * The file count of a folder includes its web pages, which have their own tab. If a folder contains only web pages,
 * this leads the user to that tab.
 */
function WebPagesHint({ tab, children }: { tab: DriveTabProps; children: ReactNode }) {
  const { total, loading } = useLocalFirstPagedList(tab.space.listOf('webpage', tab.folderId))
  if (loading) return <LoadingTiles />
  // Without web pages the usual empty state passed as children appears. With 3 of them the title
  // reads "这里有 3 个网页".
  if (!total) return children
  return (
    <EmptyState
      icon={VelmorineDrive}
      title={`这里有 ${total} 个网页`}
      hint="文件夹里的网页都在「网页」中"
      action={
        <Button variant="secondary" onClick={tab.onShowPages}>
          查看网页
        </Button>
      }
    />
  )
}

/**
 * Imitates a day heading above a grid, so the layout shifts less when the files arrive.
 */
const LoadingTiles = () => (
  <div role="status" aria-label="加载中..." className="grid gap-2">
    <Skeleton className="h-4 w-12" />
    <DriveGrid>
      {Array.from({ length: 12 }, (_, at) => (
        <Skeleton key={at} className="aspect-square rounded-inner" />
      ))}
    </DriveGrid>
  </div>
)
