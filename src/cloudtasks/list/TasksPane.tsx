import { AlarmClock, FolderPlus, Sparkles } from 'lucide-react'
import { useImperativeHandle, type ComponentType, type Ref } from 'react'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import { formatMonthDayTime } from '@/core/text/dateTexts'
import type { ActionPaneHandle } from '@/records/planning/actionHub/actionPanes'
import { useSegmentLocation } from '@/shell/navigation/segmentUrl'
import { nearestScroller } from '@/ui/layout/nearScroller'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { PageContainer } from '@/ui/page/PageContainer'
import { ProjectConversationRow } from '../projects/list/ProjectConversationRow'
import { useProjectTasks, type ProjectTask } from '../projects/list/useProjectTasks'
import { ProjectFormSheet } from '../projects/manage/ProjectFormSheet'
import { projectConversationHref, projectHref } from '../projects/projectLinks'
import { conversationTitle, getConversationActivityAt, getConversationStatus } from '../projects/turnTexts'
import { ActionSheetOption } from '../rows/ActionSheetOption'
import { TaskListRow } from '../rows/TaskListRow'
import { useSheetState } from '../rows/useSheetState'
import { useScheduleOverlays } from '../scheduled/useScheduleOverlays'
import { useScheduleRuns } from '../scheduled/useScheduleRuns'
import { newTaskHref } from '../taskHref'
import { TaskInbox, type InboxItem } from './TaskInbox'
import { sectionIn, TaskInboxSections } from './TaskInboxSections'
import { projectTaskActions, scheduledRunActions, TaskRowActionSheet, type RowActions } from './TaskRowActionSheet'
import { taskEntry, TaskSearchSheet, type TaskSearchEntry } from './TaskSearchSheet'
import { useStoredScrollPosition } from './useStoredScrollPosition'
import { useTaskList } from './useTaskList'

/** The tasks tab of the action page. */
export const TasksPane: ComponentType<{ ref?: Ref<ActionPaneHandle> }> = ({ ref }) => {
  const { pageActive, segmentActive } = usePageActivity()
  const isActive = pageActive && segmentActive
  const list = useTaskList()
  const workspace = useProjectTasks(isActive)
  const schedule = useScheduleRuns(isActive)
  const scheduleSheets = useScheduleOverlays(isActive)
  const [held, setHeld] = useSheetState<RowActions>(isActive)
  const [opened, setOpened] = useSheetState<'create' | 'search' | 'project'>(isActive)
  const close = () => setOpened(undefined)
  useImperativeHandle(ref, () => ({ create: () => setOpened('create'), search: () => setOpened('search') }))
  const beside = [workspace, schedule]
  const { search } = useSegmentLocation()
  // The scroll position is restored when all rows are there, because rows that load later would change it again.
  const isReady = !!list.jobs && !beside.some(({ isInitialLoading }) => isInitialLoading)
  const keepScrollOf = useStoredScrollPosition('embedded', isReady, !!sectionIn(search).section)

  const runs = schedule.items.flatMap(({ id, title, run }) => {
    if (!run) return []
    const subtitle = `定时执行 · ${formatMonthDayTime(run.createdAt)}`
    const open = () => scheduleSheets.openRuns({ id, title, runId: run.id })
    return [{ id, title, run, subtitle, open }]
  })
  const others = [
    ...workspace.tasks.map((task) => projectItem(task, () => setHeld(projectTaskActions(task)))),
    ...runs.map((run) => {
      const edit = () => scheduleSheets.edit(schedule.rules?.find(({ id }) => id === run.id))
      return runItem(run, () => setHeld(scheduledRunActions({ ...run, openRuns: run.open, edit })))
    }),
  ]
  const entries: TaskSearchEntry[] = [
    ...(list.jobs ?? []).map(taskEntry),
    ...workspace.tasks.map(({ project, conversation: { id, title, latestTurn } }) => ({
      id,
      title: conversationTitle(title, latestTurn),
      subtitle: project.name,
      keywords: latestTurn?.promptPreview ?? undefined,
      category: '项目会话' as const,
      onOpen: () => appRouter.push(projectConversationHref(id)),
    })),
    ...(workspace.projects ?? []).map(({ id, name }) => ({
      id,
      title: name,
      category: '工作区' as const,
      onOpen: () => appRouter.push(projectHref(id)),
    })),
    ...(schedule.rules ?? []).map((rule) => ({
      id: rule.id,
      title: rule.title,
      subtitle: rule.scheduleText,
      category: '定时安排' as const,
      onOpen: () => scheduleSheets.openRule(rule),
    })),
    ...runs.map(({ id, title, subtitle, open }) => ({
      id,
      title,
      subtitle,
      category: '定时执行' as const,
      onOpen: open,
    })),
  ]
  return (
    <PageContainer
      ref={(pane) => keepScrollOf(pane && nearestScroller(pane))}
      maxWidth="desktop"
      className="pt-3"
      style={useComposerDockPadding('calc(var(--mobile-tabbar-height) + 2rem)')}
    >
      <TaskInbox
        list={{
          ...list,
          hasFailed: list.hasFailed || beside.some(({ error, data }) => error || data?.isIncomplete),
          refresh: async () => {
            await Promise.all([list.refresh(), ...beside.map(({ refresh }) => refresh({ force: true }))])
          },
        }}
        hasKeyboard={isActive}
        others={others}
        sections={
          <TaskInboxSections
            isActive={isActive}
            workspace={workspace}
            schedule={schedule}
            onOpenRule={scheduleSheets.openRule}
          />
        }
      />
      <BottomSheet open={opened === 'create'} onClose={close} title="新建">
        <div className="-mx-2 grid">
          <ActionSheetOption
            icon={Sparkles}
            label="交给 AI"
            hint="发起一次云任务"
            onClick={() => {
              close()
              appRouter.push(newTaskHref())
            }}
          />
          <ActionSheetOption icon={FolderPlus} label="新建项目" onClick={() => setOpened('project')} />
          <ActionSheetOption
            icon={AlarmClock}
            label="新建定时任务"
            onClick={() => {
              close()
              scheduleSheets.create()
            }}
          />
        </div>
      </BottomSheet>
      <ProjectFormSheet
        open={opened === 'project'}
        onClose={close}
        onSaved={({ id }) => appRouter.push(projectHref(id))}
      />
      <TaskSearchSheet open={opened === 'search'} onClose={close} entries={entries} />
      <TaskRowActionSheet row={held} onClose={() => setHeld(undefined)} />
      {scheduleSheets.overlays}
    </PageContainer>
  )
}

/** Shows a project's conversation as a row among the tasks. */
function projectItem({ project, conversation }: ProjectTask, onHold: () => void): InboxItem {
  const { id, latestTurn } = conversation
  const open = () => appRouter.push(projectConversationHref(id))
  const isWaiting = latestTurn?.status === 'running' && latestTurn.activity?.phase === 'waiting'
  return {
    id,
    status: isWaiting ? 'waiting_question' : getConversationStatus(conversation),
    createdAt: getConversationActivityAt(conversation),
    open,
    render: (isActive) => (
      <ProjectConversationRow
        key={id}
        conversation={conversation}
        projectName={project.name}
        onOpen={open}
        onHold={onHold}
        isActive={isActive}
      />
    ),
  }
}

interface RunRow {
  id: string
  title: string
  subtitle: string
  run: { status: string; createdAt: string }
  open: () => void
}

const RUN_JOB_STATUS: Partial<Record<string, string>> = { success: 'done', failed: 'failed', skipped: 'skipped' }

/** Shows the latest run of a scheduled task as a row among the tasks. */
function runItem({ id, title, subtitle, run, open }: RunRow, onHold: () => void): InboxItem {
  const status = RUN_JOB_STATUS[run.status] ?? ''
  const rowId = `scheduled:${id}`
  return {
    id: rowId,
    status,
    createdAt: run.createdAt,
    open,
    render: (isActive) => (
      <TaskListRow
        key={rowId}
        id={rowId}
        status={status}
        title={title}
        meta={subtitle}
        isPast
        isActive={isActive}
        onOpen={open}
        onHold={onHold}
      />
    ),
  }
}
