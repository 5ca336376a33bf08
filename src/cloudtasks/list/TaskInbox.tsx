import { useState, type ReactNode } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import type { RemoteJob } from '@/services/RemoteJobsApi'
import { Button } from '@/ui/form/Button'
import { VelmorineTask } from '@/ui/icons/brandIcons'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { useListKeyboardNavigation } from '@/ui/lists/useListKeyboardNavigation'
import { EmptyState } from '@/ui/page/EmptyState'
import { sortInbox, type GroupedTask } from '../rows/groupTasks'
import { JobRow } from '../rows/JobRow'
import { TaskListGroups } from '../rows/TaskListGroups'
import { TaskListSkeleton } from '../rows/TaskListSkeleton'
import { useUnviewed } from '../rows/useUnviewed'
import { taskHref } from '../taskHref'
import { ArchiveButton } from './ArchiveButton'
import { ArchiveSheet } from './ArchiveSheet'
import { NoJobList } from './NoJobList'
import { TaskActions } from './TaskActions'
import type { useTaskList } from './useTaskList'

/** Other work that is listed among the tasks: a project's conversation, or a run of a scheduled task. */
export interface InboxItem extends GroupedTask {
  id: string
  open: () => void
  render: (isActive: boolean) => ReactNode
}

interface TaskInboxProps {
  list: ReturnType<typeof useTaskList>
  /** Whether the arrow keys move through this list. */
  hasKeyboard: boolean
  /** Other work, sorted in with the tasks. */
  others?: readonly InboxItem[]
  /** Shown between the active and the finished tasks. */
  sections?: ReactNode
}

/**
 * All tasks in one list. At the top are those that wait for the user, are pinned, are running or have an unread result.
 * The others follow, page by page.
 */
export function TaskInbox({ list, hasKeyboard, others = [], sections }: TaskInboxProps) {
  const { mode, hasFinePointer } = useLayoutMode()
  const [activeId, setActiveId] = useState<string | null>(null)
  const [held, setHeld] = useState<RemoteJob>()
  const [isArchiveOpen, setIsArchiveOpen] = useState(false)
  const isUnviewed = useUnviewed()
  const isOnline = useOnlineStatus()
  const { jobs, isLoading, hasFailed } = list
  const items: InboxItem[] = [
    ...(jobs ?? []).map((job) => ({
      ...job,
      unviewed: isUnviewed(job),
      open: () => appRouter.push(taskHref(job.id)),
      render: (isActive: boolean) => (
        <JobRow key={job.id} job={job} isUnviewed={isUnviewed(job)} isActive={isActive} onHold={setHeld} />
      ),
    })),
    ...others,
  ]
  const { head, history } = sortInbox(items)
  const shown = [...head, ...history].flatMap((group) => group.items)
  const { containerRef } = useListKeyboardNavigation({
    items: shown.map(({ id }) => id),
    activeId,
    onActiveChange: setActiveId,
    onOpen: (id) => shown.find((item) => item.id === id)?.open(),
    enabled: hasKeyboard && hasFinePointer && isPcLayoutMode(mode),
  })
  const draw = (item: InboxItem) => item.render(item.id === activeId)

  return (
    <div ref={containerRef} className="grid grid-cols-[minmax(0,1fr)] gap-section">
      {isOnline && hasFailed && jobs && (
        <p role="status" className="flex items-center gap-2 px-1 text-sm text-muted-foreground">
          部分任务加载失败
          <Button variant="secondary" size="sm" onClick={() => void list.refresh()}>
            重试
          </Button>
        </p>
      )}
      <TaskListGroups groups={head} renderItem={draw} />
      {/* Shown only after the tasks above have loaded. Otherwise these sections would move down under the finger. */}
      {!(isLoading && !jobs) && sections}
      {jobs ? (
        <>
          {(items.length > 0 || list.archivedCount > 0) && (
            <div role="group" aria-label="任务分类" className="-mb-2 flex items-center justify-between px-1">
              <h2 className="text-sm font-semibold">全部任务</h2>
              <ArchiveButton label="已归档云任务" count={list.archivedCount} onClick={() => setIsArchiveOpen(true)} />
            </div>
          )}
          {items.length === 0 && (
            <EmptyState icon={VelmorineTask} title="还没有 AI 任务" hint="描述需求，交给 AI 帮你执行" />
          )}
          <TaskListGroups groups={history} renderItem={draw} isOpenEnded={list.hasMore} />
          {items.length > 0 && history.length === 0 && !list.hasMore && (
            <p className="py-4 text-center text-xs text-muted-foreground">暂无历史记录</p>
          )}
          <LoadMoreTrigger
            hasMore={list.hasMore}
            isLoading={list.isLoadingMore}
            onReached={list.loadMore}
            moreText="上滑加载更多"
            loadingText="加载更多…"
          />
        </>
      ) : isLoading ? (
        <TaskListSkeleton label="正在加载任务" />
      ) : (
        <NoJobList onRetry={() => void list.refresh()} />
      )}
      <TaskActions job={held} onClose={() => setHeld(undefined)} />
      <ArchiveSheet open={isArchiveOpen} onClose={() => setIsArchiveOpen(false)} />
    </div>
  )
}
