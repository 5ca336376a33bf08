import { useState } from 'react'
import { toast } from 'sonner'
import { RemoteJobsApi, type RemoteJob } from '@/services/RemoteJobsApi'
import { JOB_STATUS_LABELS } from '@/services/remoteJobStatus'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineTask } from '@/ui/icons/brandIcons'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { ArchivedSheet } from '../rows/ArchivedSheet'
import { deleteTask } from '../thread/deleteTask'
import { RemoteJobDeleteDialog } from './RemoteJobDeleteDialog'
import { useTaskList } from './useTaskList'

interface ArchiveSheetProps {
  open: boolean
  onClose: () => void
  /** The search word of the task list, which filters the archive too. */
  keyword?: string
}

/** Archived tasks, which can be restored or deleted for good. */
export const ArchiveSheet = ({ open, ...props }: ArchiveSheetProps) => open && <OpenArchive {...props} />

function OpenArchive({ onClose, keyword }: Omit<ArchiveSheetProps, 'open'>) {
  const list = useTaskList({ archived: true, keyword })
  const { jobs = [], isLoading, hasFailed, failure, refresh } = list
  // `archivedCount` also includes tasks that don't match the search word. The matching ones are counted here, once all
  // of them are loaded.
  const count = keyword ? (list.isComplete ? jobs.length : undefined) : list.archivedCount
  const [toDelete, setToDelete] = useState<RemoteJob>()
  const [busyId, setBusyId] = useState<string>()
  const { isBusy, run } = useBusy()
  const change = async ({ id }: RemoteJob, work: (id: string) => Promise<unknown>, done: string) => {
    setBusyId(id)
    await run(async () => {
      await work(id)
      toast.success(done)
    }, '操作失败')
    setToDelete(undefined)
    setBusyId(undefined)
  }
  return (
    <ArchivedSheet
      noun="任务"
      icon={VelmorineTask}
      hint="长按任务行选择「归档」，之后可以在这里恢复"
      archive={{ items: jobs, loading: isLoading, hasFailed, failure, refresh }}
      count={count}
      failed="归档任务加载失败"
      describe={({ title, status }) => ({ title, facts: JOB_STATUS_LABELS[status] ?? status })}
      busyId={busyId}
      onRestore={(job) => void change(job, (id) => RemoteJobsApi.setArchived(id, false), '已恢复')}
      onDelete={setToDelete}
      onClose={onClose}
    >
      {jobs.length > 0 && (
        <LoadMoreTrigger hasMore={list.hasMore} isLoading={list.isLoadingMore} onReached={list.loadMore} />
      )}
      <RemoteJobDeleteDialog
        job={toDelete}
        isDeleting={isBusy}
        onClose={() => setToDelete(undefined)}
        onConfirm={(job) => void change(job, deleteTask, '已删除')}
      />
    </ArchivedSheet>
  )
}
