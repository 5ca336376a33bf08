import { Archive, ChevronRight, Ellipsis, Monitor, Plus } from 'lucide-react'
import { useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { CLOUD_PC_PATH } from '@/core/pages/actionHub'
import type { Project } from '@/services/ProjectsApi'
import { Button } from '@/ui/form/Button'
import { VelmorineProject } from '@/ui/icons/brandIcons'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { InboxSection } from '../../rows/InboxSection'
import { InboxStatus } from '../../rows/InboxStatus'
import { useLongPress } from '../../rows/longPress'
import { ProjectTaskRow } from '../list/ProjectTaskRow'
import type { useProjectTasks } from '../list/useProjectTasks'
import { newProjectTaskHref, projectConversationHref, projectHref } from '../projectLinks'
import { getConversationActivityAt } from '../turnTexts'
import { useProjectListOverlays } from './useProjectListOverlays'

interface WorkspaceSectionProps {
  workspace: ReturnType<typeof useProjectTasks>
  isOpen: boolean
  onToggle: () => void
}

const STEP = 5

/** The projects section of the task list: the latest conversations, and links to all projects and the cloud PC. */
export function WorkspaceSection({ workspace, isOpen, onToggle }: WorkspaceSectionProps) {
  const { projects, tasks } = workspace
  const [shown, setShown] = useState(STEP)
  const [isManaging, setIsManaging] = useState(false)
  const openDetails = ({ id }: Project) => appRouter.push(projectHref(id))
  const { overlays, openRowActions, openArchive } = useProjectListOverlays({ projects, openDetails })
  const latest = [...tasks].sort((a, b) =>
    getConversationActivityAt(b.conversation).localeCompare(getConversationActivityAt(a.conversation)),
  )
  // If some conversations couldn't be loaded, the section must not say that there are none.
  const isWithoutTasks = !!projects?.length && !tasks.length && !workspace.error && !workspace.data?.isIncomplete
  const close = () => setIsManaging(false)
  return (
    <InboxSection
      icon={<VelmorineProject size={22} tone="mono" aria-hidden />}
      label="工作区"
      summary={projects ? `${projects.length} 个项目 · 云电脑` : '项目与云电脑'}
      isOpen={isOpen}
      onToggle={onToggle}
    >
      <InboxStatus items={projects} query={workspace} empty="还没有项目" />
      <ul aria-label="工作区任务" className="divide-y divide-border border-t border-border empty:hidden">
        {latest.slice(0, shown).map((task) => (
          <li key={task.conversation.id}>
            <ProjectTaskRow task={task} onOpen={() => appRouter.push(projectConversationHref(task.conversation.id))} />
          </li>
        ))}
      </ul>
      {latest.length > shown && (
        <Button variant="ghost" size="sm" onClick={() => setShown(shown + STEP)}>
          显示更多任务
        </Button>
      )}
      <div className="flex flex-wrap justify-end gap-x-1 border-t border-border pt-2">
        <Button variant="link" size="sm" onClick={() => appRouter.push(newProjectTaskHref())}>
          <Plus size={16} aria-hidden />
          新建项目任务
        </Button>
        <Button variant="link" size="sm" onClick={() => setIsManaging(true)}>
          项目管理
        </Button>
        <Button variant="link" size="sm" onClick={() => appRouter.push(CLOUD_PC_PATH)}>
          <Monitor size={16} aria-hidden />
          云电脑
        </Button>
      </div>
      {isWithoutTasks && <p className="py-2 text-sm text-muted-foreground">暂无项目任务</p>}
      <BottomSheet open={isManaging} onClose={close} title="项目管理" ariaLabel="项目管理">
        <button
          type="button"
          onClick={() => {
            close()
            openArchive()
          }}
          className="flex min-h-row w-full items-center gap-3 border-b border-border text-left"
        >
          <Archive size={20} strokeWidth={1.5} aria-hidden />
          <span className="flex-1">已归档</span>
          <ChevronRight size={16} aria-hidden className="text-muted-foreground" />
        </button>
        <ul aria-label="工作区项目" className="divide-y divide-border">
          {projects?.map((project) => (
            <ProjectRow
              key={project.id}
              project={project}
              onOpen={() => openDetails(project)}
              onActions={() => {
                close()
                openRowActions(project)
              }}
            />
          ))}
        </ul>
        {!projects?.length && <InboxStatus items={projects} query={workspace} empty="还没有项目" />}
      </BottomSheet>
      {overlays}
    </InboxSection>
  )
}

interface ProjectRowProps {
  project: Project
  onOpen: () => void
  onActions: () => void
}

function ProjectRow({ project: { name, taskCount }, onOpen, onActions }: ProjectRowProps) {
  const press = useLongPress(onActions)
  return (
    <li className="flex items-center gap-1">
      <button
        type="button"
        onClick={onOpen}
        {...press}
        className="flex min-h-row min-w-0 flex-1 items-center gap-2 text-left select-none [-webkit-touch-callout:none]"
      >
        <span className="min-w-0 flex-1 truncate font-semibold">{name}</span>
        <span className="shrink-0 text-xs text-muted-foreground tabular-nums">{taskCount} 个会话</span>
        <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
      </button>
      <Button variant="ghost" size="icon-sm" aria-label={`项目操作：${name}`} onClick={onActions}>
        <Ellipsis size={18} aria-hidden />
      </Button>
    </li>
  )
}
