import { RotateCcw } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { ProjectsApi, type Project } from '@/services/ProjectsApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { ProjectArchiveSheet } from './ProjectArchiveSheet'
import { ProjectDeleteSheet } from './ProjectDeleteSheet'
import { deleteProject, isDiskExpired } from './projectDeletion'
import { ProjectRowActionSheet } from './ProjectRowActionSheet'

interface ProjectListOverlaysOptions {
  projects: Project[] | undefined
  openDetails: (project: Project) => void
}

/** The sheets for a list of projects. The screen has to render `overlays`. */
export function useProjectListOverlays({ projects, openDetails }: ProjectListOverlaysOptions) {
  const [heldId, setHeldId] = useState<string>()
  // Taken from the current list, so that the open sheet enables "archive" and "delete" as soon as the project's last
  // conversation has ended.
  const held = projects?.find(({ id }) => id === heldId)
  const [isArchiveOpen, setIsArchiveOpen] = useState(false)
  const [toDelete, setToDelete] = useState<Project>()
  const [expired, setExpired] = useState<Project>()
  const [busyId, setBusyId] = useState<string>()
  const { isBusy, run } = useBusy()
  const deletion = useBusy()

  const change = async (project: Project, work: () => Promise<unknown>, done: string, failed: string) => {
    setHeldId(undefined)
    if (isBusy) {
      toast.error('操作进行中，请稍候')
      return false
    }
    setBusyId(project.id)
    const hasWorked = await run(work, failed)
    setBusyId(undefined)
    if (hasWorked) toast.success(done)
    return hasWorked
  }
  const togglePin = (project: Project) => {
    const { id, pinned = false } = project
    void change(
      project,
      () => ProjectsApi.updatePin(id, !pinned),
      pinned ? '已取消置顶' : '已置顶',
      '操作失败，请稍后重试',
    )
  }
  const archive = (project: Project) =>
    void change(project, () => ProjectsApi.updateArchive(project.id, true), '已归档', '归档失败，请稍后重试')
  const restore = async (project: Project) => {
    const isBack = await change(
      project,
      () => ProjectsApi.updateArchive(project.id, false),
      '已恢复',
      '恢复失败，请稍后重试',
    )
    if (isBack) setExpired(undefined)
  }
  const remove = async (project: Project) => {
    const isGone = await deletion.run(() => deleteProject(project), '删除失败，请稍后重试')
    if (isGone) setToDelete(undefined)
  }
  const askToDelete = (project: Project) => {
    setHeldId(undefined)
    setToDelete(project)
  }

  const overlays = (
    <>
      <ProjectRowActionSheet
        project={held}
        onClose={() => setHeldId(undefined)}
        onOpenDetails={(project) => {
          setHeldId(undefined)
          openDetails(project)
        }}
        onTogglePin={togglePin}
        onArchive={archive}
        onDelete={askToDelete}
      />
      {isArchiveOpen && (
        <ProjectArchiveSheet
          onClose={() => setIsArchiveOpen(false)}
          busyId={busyId}
          onRestore={(project) => (isDiskExpired(project.disk) ? setExpired(project) : void restore(project))}
          onDelete={askToDelete}
        />
      )}
      <BottomSheet
        open={expired !== undefined}
        onClose={() => isBusy || setExpired(undefined)}
        title="恢复项目"
        ariaLabel="恢复项目"
        subtitle={expired?.name}
      >
        <div className="grid gap-3 text-sm">
          <p>这个项目的旧磁盘已到期释放，原磁盘里的文件可能无法找回。</p>
          <p>恢复后，项目会话和记录会回到列表；新文件保存在所有项目共用的云电脑磁盘， 不需要为旧磁盘续费。</p>
          <Button busy={isBusy} onClick={() => expired && void restore(expired)}>
            {!isBusy && <RotateCcw size={16} aria-hidden />}
            {isBusy ? '恢复中…' : '仍要恢复'}
          </Button>
          <Button variant="ghost" disabled={isBusy} onClick={() => setExpired(undefined)}>
            取消
          </Button>
        </div>
      </BottomSheet>
      <ProjectDeleteSheet
        project={toDelete}
        isDeleting={deletion.isBusy}
        onClose={() => setToDelete(undefined)}
        onConfirm={(project) => void remove(project)}
      />
    </>
  )
  return { overlays, openRowActions: ({ id }: Project) => setHeldId(id), openArchive: () => setIsArchiveOpen(true) }
}
