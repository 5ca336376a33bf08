import { Plus } from 'lucide-react'
import { useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import type { RemoteJob } from '@/services/RemoteJobsApi'
import { Button } from '@/ui/form/Button'
import { VelmorineTask } from '@/ui/icons/brandIcons'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { SegmentTabs } from '@/ui/page/SegmentTabs'
import { useSwipePanelsRef } from '@/ui/page/useSwipePanels'
import { QuickTaskEditorSheet } from '../quick/QuickTaskEditorSheet'
import { QuickTaskList } from '../quick/QuickTaskList'
import { useQuickTasks, type QuickTask } from '../quick/quickTasks'
import { TaskListSkeleton } from '../rows/TaskListSkeleton'
import { useUnviewed } from '../rows/useUnviewed'
import { newTaskHref, TASKS_PATH } from '../taskHref'
import { ArchiveButton } from './ArchiveButton'
import { ArchiveSheet } from './ArchiveSheet'
import { JobRows } from './JobRows'
import { NoJobList } from './NoJobList'
import { TaskActions } from './TaskActions'
import { TaskSearchBar } from './TaskSearchBar'
import { countOfTab, readTaskAddress, statusesOf, TASK_TABS, taskAddress, type TaskTabId } from './taskTabs'
import { useStoredScrollPosition } from './useStoredScrollPosition'
import { useTaskList } from './useTaskList'

const goBack = () => navigateBack(appRouter, { fallback: '/goals' })
const isUnviewedOnly = (tab: TaskTabId) => tab === 'unviewed'

/** The list of all cloud tasks, filtered by tab and search word. The URL keeps both. */
export function RemoteJobsPage() {
  const search = useSearch()
  const { tab, keyword } = readTaskAddress(search)
  const show = (next: TaskTabId, word: string) => appRouter.replace(TASKS_PATH + taskAddress(search, next, word))
  const [isSearching, setIsSearching] = useState(keyword !== '')
  const [isArchiveOpen, setIsArchiveOpen] = useState(false)
  const [held, setHeld] = useState<RemoteJob>()
  const [edited, setEdited] = useState<QuickTask>()

  const quickTasks = useQuickTasks()
  const isUnviewed = useUnviewed()
  const list = useTaskList({ statuses: statusesOf(tab), keyword, withCounts: true })
  const finished = useTaskList({ statuses: statusesOf('unviewed'), keyword })
  const jobs = isUnviewedOnly(tab) ? list.jobs?.filter(isUnviewed) : list.jobs
  const searched = isUnviewedOnly(tab) ? list : finished
  const unviewed = searched.jobs?.filter(isUnviewed).length
  const items = TASK_TABS.map(({ id, label }) => ({
    id,
    label,
    count: countOfTab(id, {
      counts: list.counts,
      // If no loaded task is unviewed, there may still be unviewed ones on the next pages, so the count is unknown.
      unviewed: unviewed === 0 && searched.hasMore ? undefined : unviewed,
      quick: quickTasks.length,
    }),
  }))
  const isQuick = tab === 'quick'
  const swipeRef = useSwipePanelsRef({
    index: TASK_TABS.findIndex(({ id }) => id === tab),
    count: TASK_TABS.length,
    onIndexChange: (index) => show(TASK_TABS[index]!.id, keyword),
  })
  const scrollRef = useStoredScrollPosition(`${tab}|${keyword}`, isQuick || !!jobs)
  const closeSearch = () => {
    setIsSearching(false)
    show(tab, '')
  }
  const reset = () => {
    setIsSearching(false)
    show('all', '')
  }
  const refresh = () => Promise.all([list.refresh(), finished.refresh()])

  const actions = (
    <>
      <HeaderIconButton ariaLabel="交给 AI" title="交给 AI" onClick={() => appRouter.push(newTaskHref())}>
        <Plus />
      </HeaderIconButton>
      {!isQuick && (
        <HeaderSearchButton
          ariaLabel={isSearching ? '关闭搜索' : '搜索'}
          active={isSearching}
          onClick={() => (isSearching ? closeSearch() : setIsSearching(true))}
        />
      )}
    </>
  )
  return (
    <PageLayout
      fullHeight
      contentRef={scrollRef}
      header={<PageHeader title="AI 任务" onBack={goBack} actions={actions} />}
    >
      <PageContainer ref={swipeRef} maxWidth="desktop" className="flex grow flex-col gap-3 pt-2 pb-10">
        {isSearching && !isQuick && (
          <TaskSearchBar keyword={keyword} onSearch={(word) => show(tab, word)} onClose={closeSearch} />
        )}
        <SegmentTabs items={items} activeId={tab} onChange={(id) => show(id, keyword)} ariaLabel="任务视图筛选" />
        {isQuick ? (
          <QuickTaskList tasks={quickTasks} onEdit={setEdited} />
        ) : (
          <>
            <ArchiveButton
              label="已归档任务"
              text="已归档"
              count={list.archivedCount}
              onClick={() => setIsArchiveOpen(true)}
            />
            {jobs && (jobs.length || list.hasMore) ? (
              <>
                <JobRows jobs={jobs} isUnviewed={isUnviewed} onHold={setHeld} />
                <LoadMoreTrigger hasMore={list.hasMore} isLoading={list.isLoadingMore} onReached={list.loadMore} />
              </>
            ) : jobs ? (
              <NoJobs isFiltered={tab !== 'all' || !!keyword} keyword={keyword} onReset={reset} />
            ) : list.isLoading ? (
              <TaskListSkeleton label="正在加载云任务" />
            ) : (
              <NoJobList onRetry={() => void refresh()} />
            )}
          </>
        )}
      </PageContainer>
      <TaskActions job={held} onClose={() => setHeld(undefined)} />
      <ArchiveSheet open={isArchiveOpen} onClose={() => setIsArchiveOpen(false)} keyword={keyword} />
      <QuickTaskEditorSheet draft={edited} onClose={() => setEdited(undefined)} />
    </PageLayout>
  )
}

function NoJobs({ isFiltered, keyword, onReset }: { isFiltered: boolean; keyword: string; onReset: () => void }) {
  const create = (
    <Button variant={isFiltered ? 'secondary' : 'default'} onClick={() => appRouter.push(newTaskHref())}>
      交给 AI
    </Button>
  )
  if (!isFiltered)
    return (
      <EmptyState
        icon={VelmorineTask}
        title="还没有云任务"
        hint="直接描述需求新建一个，或在对话里让管家处理长文档、复杂网页任务自动触发"
        action={create}
      />
    )
  return (
    <EmptyState
      icon={VelmorineTask}
      title={keyword ? `没有找到与「${keyword}」相关的云任务` : '当前筛选下没有云任务'}
      action={
        <span className="flex gap-2">
          <Button variant="secondary" onClick={onReset}>
            清除筛选
          </Button>
          {create}
        </span>
      }
    />
  )
}
