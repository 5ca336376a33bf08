import { useState } from 'react'
import { messageOf } from '@/core/text/messageOf'
import type { Project } from '@/services/ProjectsApi'
import { Button } from '@/ui/form/Button'
import { Checkbox } from '@/ui/form/Checkbox'
import { useSecondsLeft } from '@/ui/form/useSecondsLeft'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Spinner } from '@/ui/page/Spinner'
import { useProject } from '../useProjects'
import { hasProjectContent } from './projectDeletion'

interface ProjectDeleteSheetProps {
  /** The project to delete. While it is undefined, the sheet is closed. */
  project: Project | undefined
  isDeleting: boolean
  onClose: () => void
  onConfirm: (project: Project) => void
}

const READING_SECONDS = 5

/**
 * Lists everything that is deleted with a project. The user can't confirm during the first seconds, so that the list is
 * read. An empty project can be deleted at once.
 */
export const ProjectDeleteSheet = ({ project, ...props }: ProjectDeleteSheetProps) =>
  project && <OpenSheet key={project.id} project={project} {...props} />

function OpenSheet({ project: { id, name }, ...props }: ProjectDeleteSheetProps & { project: Project }) {
  const [openedAt] = useState(Date.now)
  const { data, savedAt, error, refresh } = useProject(id)
  const sheet = { open: true, title: '删除项目', subtitle: name, ariaLabel: '删除项目确认' }
  // The project is loaded again first. Otherwise the sheet might not mention new files, which would be deleted too.
  if (data && (savedAt ?? 0) >= openedAt) return <Question sheet={sheet} project={data} {...props} />
  return (
    <BottomSheet {...sheet} onClose={props.onClose}>
      {error ? (
        <LoadFailed
          message={messageOf(error, '项目加载失败，请稍后重试')}
          onRetry={() => void refresh({ force: true })}
        />
      ) : (
        <p role="status" className="flex items-center gap-2 py-2 text-sm text-muted-foreground">
          <Spinner />
          正在查看项目里有什么…
        </p>
      )}
    </BottomSheet>
  )
}

interface QuestionProps extends Omit<ProjectDeleteSheetProps, 'project'> {
  sheet: { open: boolean; title: string; subtitle: string; ariaLabel: string }
  project: Project
}

function Question({ sheet, project, isDeleting, onClose, onConfirm }: QuestionProps) {
  const hasContent = hasProjectContent(project)
  const [secondsLeft] = useSecondsLeft(hasContent ? READING_SECONDS : 0)
  const [isSure, setIsSure] = useState(!hasContent)
  const isReading = secondsLeft > 0
  return (
    <BottomSheet
      {...sheet}
      isBusy={isDeleting}
      onClose={onClose}
      footer={
        <>
          <Button variant="outline" disabled={isDeleting} onClick={onClose}>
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
