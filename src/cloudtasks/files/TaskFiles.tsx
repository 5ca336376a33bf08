import { ChevronDown, Download, GitFork, Inbox, Music, RefreshCw, Trash2, TriangleAlert, Video } from 'lucide-react'
import { useState } from 'react'
import { formatFileSize } from '@/core/text/formatFileSize'
import { ChosenFilesArea } from '@/drive/files/ChosenFiles'
import { DriveGridCard } from '@/drive/files/DriveGrid'
import { DriveItemRow } from '@/drive/files/DriveItemRow'
import { DriveSelectionBar } from '@/drive/files/DriveSelectionBar'
import { FileIcon } from '@/drive/files/FileIcon'
import { useDriveDelete } from '@/drive/files/useDriveDelete'
import { useDriveDownloadMany } from '@/drive/files/useDriveDownloadMany'
import { useDriveSelection } from '@/drive/files/useDriveSelection'
import { useDriveViewMode } from '@/drive/files/useDriveViewMode'
import { driveSpace } from '@/drive/tabs/driveSpace'
import type { DriveItem } from '@/services/driveApi'
import type { RemoteJobThread } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses, JOB_STATUS_LABELS, type JobStatus } from '@/services/remoteJobStatus'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { StateNotice } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { LazyImage } from '@/ui/page/LazyImage'
import { ListGroup } from '@/ui/page/ListGroup'
import { PageContainer } from '@/ui/page/PageContainer'
import { Skeleton } from '@/ui/page/Skeleton'
import { Spinner } from '@/ui/page/Spinner'
import { kindOfItem, nameForLook, pictureOfItem, toDriveItem } from './artifactItems'
import { ForkVersionSheet } from './ForkVersionSheet'
import { useArtifactOpener } from './useArtifactOpener'
import { useTaskVersions } from './useTaskVersions'
import { VersionPicker } from './VersionPicker'

interface TaskFilesProps {
  jobId: string
  root: RemoteJobThread['root']
}

const TILES = 'grid grid-cols-2 gap-3 sm:grid-cols-3 lg:grid-cols-4'

/** The files that a task has made, version by version. */
export function TaskFiles({ jobId, root }: TaskFilesProps) {
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const view = useTaskVersions(jobId)
  const { viewMode } = useDriveViewMode()
  const { versions, selected, files, refresh } = view
  const items = (files?.outputs ?? []).map(toDriveItem)
  const title = view.title || root.title
  const { open, viewers } = useArtifactOpener(items)
  const selection = useDriveSelection(items.map(({ id }) => id))
  const chosen = items.filter(({ id }) => selection.ids.has(id))
  const { downloadMany } = useDriveDownloadMany<DriveItem>({ save: driveSpace.save })
  const { targets, requestDelete, cancelDelete, confirmDelete } = useDriveDelete<DriveItem>({
    deleteItem: driveSpace.deleteFile,
    onRemoved: () => undefined,
    onSettled: (gone) => {
      if (gone.length) selection.clear()
      void driveSpace.forgetFiles(gone.map(({ id }) => id))
    },
  })
  const what = targets.length > 1 ? `选中的 ${targets.length} 个文件` : `「${targets[0]?.filename || '文件'}」`
  return (
    <div ref={setScroller} className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
      <PageContainer maxWidth="desktop" className="grid content-start gap-4 pt-4 pb-8">
        <header className="flex items-center gap-2">
          <div className="min-w-0 flex-1">
            <h2 className="flex items-baseline gap-2">
              <span className="text-lg font-semibold">产物</span>
              {items.length > 0 && (
                <span className="truncate text-xs text-muted-foreground tabular-nums">
                  {items.length} 个文件 · {formatFileSize(items.reduce((sum, { size }) => sum + size, 0))}
                </span>
              )}
            </h2>
            <Origin latest={versions.at(-1)?.versionNo ?? 0} shown={selected?.versionNo} forkFrom={root.forkFrom} />
          </div>
          {versions.length > 0 && <VersionActions {...view} title={title} taskId={root.id} />}
        </header>
        {files && view.hasFailed && (
          <p role="status" className="text-xs text-destructive">
            刷新失败，正在显示上次的产物
          </p>
        )}
        {!files && view.hasFailed && <ContentUnavailable failed="工作区加载失败，请重试" onRetry={refresh} />}
        {!files && !view.hasFailed && (
          <div role="status" aria-label="正在加载产物" className={viewMode === 'list' ? 'grid gap-2' : TILES}>
            {Array.from({ length: 4 }, (_, at) => (
              <Skeleton key={at} className={cn('rounded-card', viewMode === 'list' ? 'h-16' : 'aspect-square')} />
            ))}
          </div>
        )}
        {files && !items.length && (
          <NoFiles status={selected?.status ?? files.status} isRefreshing={view.isRefreshing} onRefresh={refresh} />
        )}
        {items.length > 0 && (
          <section aria-label="产物文件">
            <ChosenFilesArea selection={selection} scrollContainer={scroller}>
              <Files items={items} onOpen={open} />
            </ChosenFilesArea>
          </section>
        )}
      </PageContainer>
      {viewers}
      <DeleteConfirmDialog
        open={targets.length > 0}
        onOpenChange={cancelDelete}
        onConfirm={() => void confirmDelete()}
        isDeleting={false}
        title="删除文件"
        description={`确定删除${what}吗？删除后将移入回收站，可在回收站中恢复。`}
      />
      <DriveSelectionBar
        count={selection.count}
        allSelected={selection.allSelected}
        onToggleAll={selection.toggleAll}
        onCancel={selection.clear}
        actions={[
          { key: 'download', icon: Download, label: '下载', onClick: () => downloadMany(chosen) },
          { key: 'delete', icon: Trash2, label: '删除', tone: 'destructive', onClick: () => requestDelete(chosen) },
        ]}
      />
    </div>
  )
}

interface OriginProps {
  latest: number
  shown?: number
  forkFrom: RemoteJobThread['root']['forkFrom']
}

const Origin = ({ latest, shown = latest, forkFrom }: OriginProps) => (
  <>
    {shown < latest && <p className="text-xs text-muted-foreground">历史版本 · 最新 V{latest}</p>}
    {forkFrom && (
      <p title={forkFrom.title} className="flex items-center gap-1 text-xs text-muted-foreground">
        <GitFork size={13} aria-hidden className="shrink-0" />
        <span className="truncate">
          分叉自「{forkFrom.title}」V{forkFrom.versionNo}
        </span>
      </p>
    )}
  </>
)

interface VersionActionsProps extends Pick<ReturnType<typeof useTaskVersions>, 'versions' | 'selected' | 'select'> {
  title: string
  taskId: string
}

function VersionActions({ versions, selected, select, title, taskId }: VersionActionsProps) {
  const [sheet, setSheet] = useState<'versions' | 'fork'>()
  const close = () => setSheet(undefined)
  const isRunning = selected && ActiveJobStatuses.includes(selected.status)
  const reason = !selected ? '版本加载中，稍后可从此版本分叉' : isRunning ? '执行中，完成后可从此版本分叉' : undefined
  return (
    <>
      <Button
        variant="outline"
        size="sm"
        aria-label="选择版本"
        disabled={!selected}
        onClick={() => setSheet('versions')}
      >
        {selected ? `V${selected.versionNo}` : '版本'}
        <ChevronDown size={16} aria-hidden />
      </Button>
      <HeaderIconButton
        ariaLabel="从此版本分叉"
        title={reason ?? '从此版本分叉'}
        disabled={reason !== undefined}
        onClick={() => setSheet('fork')}
      >
        <GitFork />
      </HeaderIconButton>
      <VersionPicker
        open={sheet === 'versions'}
        onClose={close}
        versions={versions}
        selectedId={selected?.jobId}
        onSelect={select}
      />
      {selected && (
        <ForkVersionSheet
          open={sheet === 'fork'}
          onClose={close}
          taskId={taskId}
          version={selected}
          sourceTitle={title}
        />
      )}
    </>
  )
}

function Files({ items, onOpen }: { items: readonly DriveItem[]; onOpen: (item: DriveItem) => void }) {
  const { viewMode } = useDriveViewMode()
  if (viewMode === 'list')
    return (
      <ListGroup>
        {items.map((item) => (
          <DriveItemRow
            key={item.id}
            id={item.id}
            name={item.filename}
            meta={`${formatFileSize(item.size)} · ${kindOfItem(item)}`}
            onOpen={() => onOpen(item)}
            picture={<Picture item={item} />}
          />
        ))}
      </ListGroup>
    )
  return (
    <div className={TILES}>
      {items.map((item) => (
        <DriveGridCard
          key={item.id}
          id={item.id}
          name={item.filename}
          meta={formatFileSize(item.size)}
          ratio={4 / 3}
          isFramed
          isPhoto={pictureOfItem(item) !== undefined}
          onOpen={() => onOpen(item)}
          picture={<Picture item={item} />}
        />
      ))}
    </div>
  )
}

function Picture({ item }: { item: DriveItem }) {
  const src = pictureOfItem(item)
  if (src) return <LazyImage src={src} alt="" className="absolute inset-0 size-full object-cover" />
  if (item.category === 'video') return <Video aria-hidden />
  return item.category === 'audio' ? <Music aria-hidden /> : <FileIcon name={nameForLook(item)} />
}

interface NoFilesProps {
  status: JobStatus
  isRefreshing: boolean
  onRefresh: () => void
}

function NoFiles({ status, isRefreshing, onRefresh }: NoFilesProps) {
  const isRunning = ActiveJobStatuses.includes(status)
  const hasEndedEarly = ['failed', 'canceled', 'paused'].includes(status)
  const Icon = hasEndedEarly ? TriangleAlert : Inbox
  return (
    <StateNotice
      mark={isRunning ? <Spinner className="text-primary" /> : <Icon size={40} strokeWidth={1.25} aria-hidden />}
      title={isRunning ? '任务执行中' : '暂无产物'}
      text={hasEndedEarly ? `任务${JOB_STATUS_LABELS[status]}` : undefined}
    >
      {(isRunning || hasEndedEarly) && (
        <Button variant="secondary" size="sm" busy={isRefreshing} onClick={onRefresh}>
          {!isRefreshing && <RefreshCw size={14} aria-hidden />}
          刷新
        </Button>
      )}
    </StateNotice>
  )
}
