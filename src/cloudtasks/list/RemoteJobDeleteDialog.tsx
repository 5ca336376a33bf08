import type { RemoteJob } from '@/services/RemoteJobsApi'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'

type DeletableJob = Pick<RemoteJob, 'id' | 'title'>

interface RemoteJobDeleteDialogProps<Job extends DeletableJob> {
  /** The task to delete. While it is undefined, the dialog is closed. */
  job: Job | undefined
  isDeleting: boolean
  onClose: () => void
  onConfirm: (job: Job) => void
}

export const RemoteJobDeleteDialog = <Job extends DeletableJob>(props: RemoteJobDeleteDialogProps<Job>) => {
  const { job, isDeleting, onClose, onConfirm } = props
  return (
    <DeleteConfirmDialog
      open={!!job}
      onOpenChange={(open) => !open && !isDeleting && onClose()}
      onConfirm={() => job && onConfirm(job)}
      isDeleting={isDeleting}
      title={job?.title ? `永久删除「${job.title}」？` : '永久删除该任务？'}
      description="任务及其全部对话、子任务、登录截图和工作区快照都将永久删除。已交付文件仍保留在网盘。"
    />
  )
}
