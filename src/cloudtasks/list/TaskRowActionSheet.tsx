import { CalendarClock, FolderOpen, History, MessageSquare, Plus, type LucideIcon } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import type { ProjectTask } from '../projects/list/useProjectTasks'
import { newProjectTaskHref, projectConversationHref, projectHref } from '../projects/projectLinks'
import { conversationTitle } from '../projects/turnTexts'
import { ActionSheetOption } from '../rows/ActionSheetOption'

type Option = [icon: LucideIcon, label: string, hint: string, act: () => void]

/** The actions for a row of the task list that isn't a cloud task: a project's conversation, or a scheduled run. */
export interface RowActions {
  title: string
  subtitle: string
  options: readonly Option[]
}

export function projectTaskActions({ project, conversation: { id, title, latestTurn } }: ProjectTask): RowActions {
  const open = (href: string) => () => appRouter.push(href)
  return {
    title: conversationTitle(title, latestTurn),
    subtitle: `${project.name} · 项目会话`,
    options: [
      [MessageSquare, '打开会话', '继续这个项目会话', open(projectConversationHref(id))],
      [Plus, '新建项目任务', '在这个项目里发起一轮新对话', open(newProjectTaskHref(project.id))],
      [FolderOpen, '查看项目详情', '项目信息与全部会话', open(projectHref(project.id))],
    ],
  }
}

interface ScheduledRun {
  title: string
  subtitle: string
  openRuns: () => void
  edit: () => void
}

export const scheduledRunActions = ({ title, subtitle, openRuns, edit }: ScheduledRun): RowActions => ({
  title,
  subtitle,
  options: [
    [History, '查看执行记录', '看每次执行的结果', openRuns],
    [CalendarClock, '编辑定时任务', '改触发时间、需求，或删除任务', edit],
  ],
})

export const TaskRowActionSheet = ({ row, onClose }: { row?: RowActions; onClose: () => void }) => (
  <BottomSheet open={!!row} onClose={onClose} title={row?.title} subtitle={row?.subtitle} ariaLabel="任务操作">
    <div className="-mx-2 grid">
      {row?.options.map(([icon, label, hint, act]) => (
        <ActionSheetOption
          key={label}
          icon={icon}
          label={label}
          hint={hint}
          onClick={() => {
            onClose()
            act()
          }}
        />
      ))}
    </div>
  </BottomSheet>
)
