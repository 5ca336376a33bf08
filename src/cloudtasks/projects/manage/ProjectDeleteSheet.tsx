import { useState } from 'react'
import type { Project } from '@/services/ProjectsApi'
import { Button } from '@/ui/form/Button'
import { Checkbox } from '@/ui/form/Checkbox'
import { useSecondsLeft } from '@/ui/form/useSecondsLeft'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { hasProjectContent } from './projectDeletion'

interface ProjectDeleteSheetProps {
  /** Closed without one. */
  project: Project | undefined
  isDeleting: boolean
  onClose: () => void
  onConfirm: (project: Project) => void
}

const READING_SECONDS = 5

/** Says what goes with a project. Whoever would lose something has to read it first. */
export const ProjectDeleteSheet = ({ project, ...props }: ProjectDeleteSheetProps) =>
  project && <OpenSheet key={project.id} project={project} {...props} />

function OpenSheet({ project, isDeleting, onClose, onConfirm }: ProjectDeleteSheetProps & { project: Project }) {
  const hasContent = hasProjectContent(project)
  const [secondsLeft] = useSecondsLeft(hasContent ? READING_SECONDS : 0)
  const [isSure, setIsSure] = useState(!hasContent)
  const isReading = secondsLeft > 0
  const close = () => isDeleting || onClose()
  return (
    <BottomSheet
      open
      onClose={close}
      title="删除项目"
      subtitle={project.name}
      ariaLabel="删除项目确认"
      footer={
        <>
          <Button variant="outline" disabled={isDeleting} onClick={close}>
            取消
          </Button>
          <Button
            variant="destructive"
            disabled={isReading || !isSure}
            busy={isDeleting}
            onClick={() => onConfirm(project)}
          >
            {isDeleting ? '删除中…' : isReading ? `请阅读 ${secondsLeft} 秒` : '删除'}
          </Button>
        </>
      }
    >
      <Losses project={project} />
      {hasContent && (
        <div className="flex min-h-touch items-center pt-2 text-sm">
          {isReading ? (
            <p role="status" className="text-muted-foreground tabular-nums">
              请先阅读以上删除后果，{secondsLeft} 秒后可确认
            </p>
          ) : (
            <label className="flex items-center gap-2.5">
              <Checkbox checked={isSure} disabled={isDeleting} onCheckedChange={(checked) => setIsSure(!!checked)} />
              我已确认：删除后项目和云电脑目录都无法恢复
            </label>
          )}
        </div>
      )}
    </BottomSheet>
  )
}

function Losses({ project }: { project: Project }) {
  const { taskCount, workspaceFileCount: files = 0, disk } = project
  const deposit = disk?.remainingCredits ?? 0
  if (!hasProjectContent(project))
    return (
      <p className="text-sm">
        项目没有项目任务，也没有云电脑文件，删除后无法恢复。
        {deposit > 0 && `剩余押金 ${deposit} 积分将退回永久积分。`}
      </p>
    )
  return (
    <div className="text-sm">
      <p>删除后将无法恢复，以下内容会一并清理：</p>
      <ul className="pt-2 text-muted-foreground">
        <li>· 云电脑里的项目目录{files > 0 && `（${files} 个文件）`}</li>
        {taskCount > 0 && <li>· {taskCount} 条项目任务对话记录</li>}
        {deposit > 0 && <li>· 退还剩余押金 {deposit} 积分到永久积分</li>}
      </ul>
    </div>
  )
}
