import { Archive, FolderOpen, Pin, PinOff, Trash2 } from 'lucide-react'
import type { Project } from '@/services/ProjectsApi'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { ActionSheetOption } from '../../rows/ActionSheetOption'
import { formatProjectCounts } from '../projectTexts'

interface ProjectRowActionSheetProps {
  /** While it is undefined, the sheet is closed. */
  project: Project | undefined
  onClose: () => void
  onOpenDetails: (project: Project) => void
  onTogglePin: (project: Project) => void
  onArchive: (project: Project) => void
  onDelete: (project: Project) => void
}

const BUSY = '项目会话执行中，结束后才能操作'

/** The actions for a project of a list. */
export function ProjectRowActionSheet({ project, onClose, ...actions }: ProjectRowActionSheetProps) {
  if (!project) return null
  const { name, pinned, activeTaskCount } = project
  const isBusy = activeTaskCount > 0
  return (
    <BottomSheet
      open
      onClose={onClose}
      title={name}
      subtitle={`${formatProjectCounts(project)}${pinned ? ' · 已置顶' : ''}`}
      ariaLabel="项目操作"
    >
      <div className="-mx-2 grid">
        <ActionSheetOption icon={FolderOpen} label="项目详情" onClick={() => actions.onOpenDetails(project)} />
        <ActionSheetOption
          icon={pinned ? PinOff : Pin}
          label={pinned ? '取消置顶' : '置顶'}
          hint={pinned ? '取消后按最近任务时间排序' : '置顶后固定显示在列表最前'}
          onClick={() => actions.onTogglePin(project)}
        />
        <ActionSheetOption
          icon={Archive}
          label="归档"
          hint={isBusy ? BUSY : '归档后可在列表顶部「已归档」中查看与恢复'}
          disabled={isBusy}
          onClick={() => actions.onArchive(project)}
        />
        <ActionSheetOption
          icon={Trash2}
          label="删除"
          hint={isBusy ? BUSY : '删除项目与云电脑项目目录，无法恢复'}
          destructive
          disabled={isBusy}
          onClick={() => actions.onDelete(project)}
        />
      </div>
    </BottomSheet>
  )
}
