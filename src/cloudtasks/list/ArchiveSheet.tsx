import { useState } from 'react'
import { toast } from 'sonner'
import { formatMonthDayTime } from '@/core/text/dateTexts'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { RemoteJobsApi, type RemoteJob } from '@/services/RemoteJobsApi'
import { JOB_STATUS_LABELS } from '@/services/remoteJobStatus'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineTask } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { EmptyState } from '@/ui/page/EmptyState'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { RemoteJobDeleteDialog } from './RemoteJobDeleteDialog'

interface ArchiveSheetProps {
  open: boolean
  onClose: () => void
  /** What the list behind it is searched for. */
  keyword?: string
}

/** Tasks that were put away: they come back from here, or go for good. */
export const ArchiveSheet = ({ open, ...props }: ArchiveSheetProps) => open && <OpenArchive {...props} />

function OpenArchive({ onClose, keyword }: Omit<ArchiveSheetProps, 'open'>) {
  const archive = useLocalFirstQuery<RemoteJob[]>({
    key: ['remote-job', 'archived', { keyword }],
    schema: 1,
    policy: { ttlMs: 0 },
    fetcher: async () => (await RemoteJobsApi.list({ archived: true, q: keyword, limit: 50 })).jobs,
  })
  const [doomed, setDoomed] = useState<RemoteJob>()
  const [busyId, setBusyId] = useState<string>()
  const { isBusy, run } = useBusy()
  const change = async ({ id }: RemoteJob, work: (id: string) => Promise<unknown>, done: string) => {
    setBusyId(id)
    await run(async () => {
      await work(id)
      toast.success(done)
      await archive.refresh({ force: true })
    }, '操作失败')
    setDoomed(undefined)
  }
  const count = archive.data?.length
  return (
    <BottomSheet
      open
      onClose={onClose}
      title="已归档"
      ariaLabel="已归档任务"
      subtitle={count ? `共 ${count} 个任务` : undefined}
    >
      <ListStates
        query={archive}
        failed="归档任务加载失败"
        offline="联网后打开过归档，断网也能查看"
        empty={
          <EmptyState icon={VelmorineTask} title="还没有归档的任务" hint="长按任务行选择「归档」，之后可以在这里恢复" />
        }
      >
        {(jobs) => (
          <ListGroup isPlain className="pt-2">
            {jobs.map((job) => {
              const isChanging = isBusy && busyId === job.id
              return (
                <ListRow
                  key={job.id}
                  title={job.title}
                  description={`${JOB_STATUS_LABELS[job.status] ?? job.status} · 归档于 ${formatMonthDayTime(job.archivedAt ?? job.createdAt) || '—'}`}
                  control={
                    <span className="flex shrink-0 gap-2">
                      <Button
                        variant="secondary"
                        size="sm"
                        aria-label={`恢复 ${job.title}`}
                        busy={isChanging && !doomed}
                        disabled={isBusy}
                        onClick={() => void change(job, (id) => RemoteJobsApi.setArchived(id, false), '已恢复')}
                      >
                        恢复
                      </Button>
                      <Button
                        variant="destructive"
                        size="sm"
                        aria-label={`删除 ${job.title}`}
                        disabled={isBusy}
                        onClick={() => setDoomed(job)}
                      >
                        删除
                      </Button>
                    </span>
                  }
                />
              )
            })}
          </ListGroup>
        )}
      </ListStates>
      <RemoteJobDeleteDialog
        job={doomed}
        isDeleting={isBusy}
        onClose={() => setDoomed(undefined)}
        onConfirm={(job) => void change(job, RemoteJobsApi.remove, '已删除')}
      />
    </BottomSheet>
  )
}
