import { Clock, Download } from 'lucide-react'
import { usePolling } from '@/core/activity/usePolling'
import { formatFileSize } from '@/core/text/formatFileSize'
import type { LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { VelmorineProject } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { EXPORT_DATA_TYPES, exportApi, isRunning, type ExportRecord } from './exportApi'
import { openDownload } from './openDownload'

const RUNNING_POLL_MS = 5_000

export const exportHistoryQuery: LocalFirstQuery<ExportRecord[]> = {
  key: ['export', 'history'],
  schema: 1,
  fetcher: exportApi.getHistory,
}

const labelOf = (type: string): string => EXPORT_DATA_TYPES.find(({ value }) => value === type)?.label ?? type

/** Earlier exports. Offline they are listed, but can't be downloaded. */
export function ExportHistoryList({ canDownload = true }: { canDownload?: boolean }) {
  const history = useLocalFirstQuery(exportHistoryQuery)
  usePolling({
    enabled: !!history.data?.some(isRunning),
    intervalMs: RUNNING_POLL_MS,
    pollImmediately: false,
    onPoll: async () => history.refresh(),
  })
  return (
    <ListStates
      query={history}
      failed="导出记录加载失败"
      empty={<EmptyState icon={VelmorineProject} title="暂无导出记录" className="my-auto" />}
    >
      {(records) => (
        <ListGroup heading="导出文件保留 7 天，请及时下载保存">
          {records.map((record) => (
            <ExportRow key={record.id} record={record} canDownload={canDownload} />
          ))}
        </ListGroup>
      )}
    </ListStates>
  )
}

const ExportRow = ({ record, canDownload }: { record: ExportRecord; canDownload: boolean }) => (
  <ListRow
    title={
      <>
        {record.types.map(labelOf).join('、')}
        {!!record.fileSize && (
          <span className="ml-2 text-xs text-muted-foreground">{formatFileSize(record.fileSize)}</span>
        )}
      </>
    }
    description={
      <>
        <span className="block truncate">{record.filename}</span>
        <span className="mt-0.5 flex items-center gap-1.5">
          <Clock className="size-3.5" aria-hidden />
          {new Date(record.createdAt).toLocaleString('zh-CN')}
          <StateMark record={record} />
        </span>
      </>
    }
    control={<DownloadControl record={record} canDownload={canDownload} />}
  />
)

function StateMark({ record }: { record: ExportRecord }) {
  if (isRunning(record)) return <span>正在导出</span>
  if (record.status === 'deleted') return <span className="text-destructive">已清理</span>
  return record.expired ? <span className="text-warning">已过期</span> : null
}

function DownloadControl({ record, canDownload }: { record: ExportRecord; canDownload: boolean }) {
  if (isRunning(record)) return null
  if (record.status === 'deleted') return <span className="text-xs text-muted-foreground">已清理</span>
  if (record.expired) return <span className="text-xs text-muted-foreground">无法下载</span>
  if (!canDownload) return null
  const download = () => openDownload(() => exportApi.getHistoryDownload(record.id)).catch(() => undefined)
  return (
    <HeaderIconButton ariaLabel={`下载${record.filename}`} onClick={() => void download()}>
      <Download />
    </HeaderIconButton>
  )
}
