import { FolderPlus, Sparkles } from 'lucide-react'
import { useImperativeHandle, useState, type ComponentType, type Ref } from 'react'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import type { ActionPaneHandle } from '@/records/planning/actionHub/actionPanes'
import { ProjectsApi } from '@/services/ProjectsApi'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { PageContainer } from '@/ui/page/PageContainer'
import { ProjectConversationRow } from '../projects/list/ProjectConversationRow'
import { useProjectTasks, type ProjectTask } from '../projects/list/useProjectTasks'
import { ProjectFormSheet } from '../projects/manage/ProjectFormSheet'
import { projectConversationHref, projectHref } from '../projects/projectLinks'
import { getConversationActivityAt, getConversationStatus } from '../projects/turnTexts'
import { ActionSheetOption } from '../rows/ActionSheetOption'
import { newTaskHref, taskHref } from '../taskHref'
import { TaskInbox, type InboxItem } from './TaskInbox'
import { TaskInboxSections } from './TaskInboxSections'
import { TaskSearchSheet } from './TaskSearchSheet'
import { useTaskList } from './useTaskList'

/** The tasks among the segments of the action page. */
export const TasksPane: ComponentType<{ ref?: Ref<ActionPaneHandle> }> = ({ ref }) => {
  const { pageActive, segmentActive } = usePageActivity()
  const isActive = pageActive && segmentActive
  const list = useTaskList()
  const workspace = useProjectTasks(isActive)
  const [opened, setOpened] = useState<'create' | 'search' | 'project'>()
  const close = () => setOpened(undefined)
  useImperativeHandle(ref, () => ({ create: () => setOpened('create'), search: () => setOpened('search') }))
  const entries = (list.jobs ?? []).map(({ id, title }) => ({
    id,
    title,
    category: '云任务' as const,
    onOpen: () => appRouter.push(taskHref(id)),
  }))
  return (
    <PageContainer
      maxWidth="desktop"
      className="pt-3"
      style={useComposerDockPadding('calc(var(--mobile-tabbar-height) + 2rem)')}
    >
      <TaskInbox
        list={list}
        hasKeyboard={isActive}
        others={workspace.tasks.map(inboxItem)}
        sections={<TaskInboxSections isActive={isActive} workspace={workspace} />}
      />
      {/* Another segment or page takes them away. */}
      <BottomSheet open={isActive && opened === 'create'} onClose={close} title="新建">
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
          <ActionSheetOption
            icon={FolderPlus}
            label="新建项目"
            hint="一个目录，一轮一轮做下去"
            onClick={() => setOpened('project')}
          />
        </div>
      </BottomSheet>
      <ProjectFormSheet
        open={isActive && opened === 'project'}
        onClose={close}
        onSubmit={async ({ name }) => {
          const { id } = await ProjectsApi.create({ name })
          appRouter.push(projectHref(id))
        }}
      />
      <TaskSearchSheet
        open={isActive && opened === 'search'}
        onClose={close}
        entries={entries}
        isLoading={list.isLoading}
      />
    </PageContainer>
  )
}

/** A conversation of a project stands among the tasks. */
function inboxItem({ project, conversation }: ProjectTask): InboxItem {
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
        isActive={isActive}
      />
    ),
  }
}
