import { Archive, Pin, PinOff, Trash2, Zap } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { RemoteJobsApi, type RemoteJob } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses, JOB_STATUS_LABELS } from '@/services/remoteJobStatus'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { QuickTaskEditorSheet, type QuickTaskDraft } from '../quick/QuickTaskEditorSheet'
import { readQuickTasks } from '../quick/quickTasks'
import { ActionSheetOption } from '../rows/ActionSheetOption'
import { deleteTask } from '../thread/deleteTask'
import { RemoteJobDeleteDialog } from './RemoteJobDeleteDialog'

interface TaskActionsProps {
  /** The task whose actions are shown. While it is undefined, the sheet is closed. */
  job: RemoteJob | undefined
  onClose: () => void
}

const FAILED = '操作失败'

/** The actions for a task of a list, with their dialogs. */
export function TaskActions({ job, onClose }: TaskActionsProps) {
  const [toDelete, setToDelete] = useState<RemoteJob>()
  const [draft, setDraft] = useState<QuickTaskDraft>()
  const { isBusy, run } = useBusy()
  const deletion = useBusy()
  const isOnView = useIsOnView()
  const opened = useRef(job)
  useEffect(() => {
    opened.current = job
  }, [job])

  /** Runs one action at a time. An action that the user chooses meanwhile isn't run, and a toast says so. */
  const start = (work: () => Promise<unknown>, failed: string) => {
    onClose()
    if (isBusy) toast.error('操作进行中，请稍候')
    else void run(work, failed)
  }
  const change = (work: () => Promise<unknown>, done: string) =>
    start(async () => {
      await work()
      toast.success(done)
    }, FAILED)
  const remove = async ({ id }: RemoteJob) => {
    await deletion.run(async () => {
      await deleteTask(id)
      toast.success('已删除')
    }, FAILED)
    setToDelete(undefined)
  }
  return (
    <>
      <BottomSheet
        open={!!job}
        onClose={onClose}
        ariaLabel="任务操作"
        title={job?.title}
        subtitle={
          job && [JOB_STATUS_LABELS[job.status] ?? job.status, job.pinned && '已置顶'].filter(Boolean).join(' · ')
        }
      >
        {job && (
          <Options
            job={job}
            onPin={() =>
              change(() => RemoteJobsApi.setPinned(job.id, !job.pinned), job.pinned ? '已取消置顶' : '已置顶')
            }
            onQuick={() =>
              start(async () => {
                const read = await draftOf(job)
                // The form must not open if the user has left the page, or opened another task's actions.
                if (isOnView.current && !opened.current) setDraft(read)
              }, '任务的需求暂时读不到，请稍后重试')
            }
            onArchive={() => change(() => RemoteJobsApi.setArchived(job.id, true), '已归档')}
            onDelete={() => {
              onClose()
              setToDelete(job)
            }}
          />
        )}
      </BottomSheet>
      <RemoteJobDeleteDialog
        job={toDelete}
        isDeleting={deletion.isBusy}
        onClose={() => setToDelete(undefined)}
        onConfirm={(gone) => void remove(gone)}
      />
      <QuickTaskEditorSheet draft={draft} onClose={() => setDraft(undefined)} />
    </>
  )
}

/** The quick task that exists for this task, or a new draft with the task's own request. */
async function draftOf({ id, title }: RemoteJob): Promise<QuickTaskDraft> {
  const known = readQuickTasks().find(({ rootJobId }) => rootJobId === id)
  return known ?? { rootJobId: id, title: title.slice(0, 40), prompt: (await RemoteJobsApi.getThread(id)).prompt ?? '' }
}

interface OptionsProps {
  job: RemoteJob
  onPin: () => void
  onQuick: () => void
  onArchive: () => void
  onDelete: () => void
}

function Options({ job: { status, pinned }, onPin, onQuick, onArchive, onDelete }: OptionsProps) {
  const isActive = ActiveJobStatuses.includes(status)
  const hintOf = (hint: string) => (isActive ? '任务还在执行中，结束后才能操作' : hint)
  return (
    <div className="-mx-2 grid">
      <ActionSheetOption
        icon={pinned ? PinOff : Pin}
        label={pinned ? '取消置顶' : '置顶'}
        hint={pinned ? '取消后按创建时间排序' : '置顶后固定显示在列表最前'}
        onClick={onPin}
      />
      <ActionSheetOption icon={Zap} label="设为快捷任务" hint="一键把同一个需求再发给它" onClick={onQuick} />
      <ActionSheetOption
        icon={Archive}
        label="归档"
        hint={hintOf('归档后可在列表顶部「已归档」中查看与恢复')}
        disabled={isActive}
        onClick={onArchive}
      />
      <ActionSheetOption
        icon={Trash2}
        label="删除"
        hint={hintOf('删除任务及其全部对话记录，无法恢复')}
        destructive
        disabled={isActive}
        onClick={onDelete}
      />
    </div>
  )
}
