import { ChevronRight, File, Folder } from 'lucide-react'
import { useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { formatPreviewSize, TEXT_PREVIEW_MAX_BYTES } from '@/media/files/fileKinds'
import { ArchiveTooLarge } from '@/media/files/readZipEntry'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { Spinner } from '@/ui/page/Spinner'
import { PreviewFailed, PreviewNotice, PreviewSpinner } from '../frame/PreviewNotices'
import { usePreparedContent } from '../frame/usePreparedContent'
import { extractEntry, listArchive, type ZipEntry } from './openArchive'

/** A file taken out of an archive. */
export interface OpenedEntry {
  path: string
  blob: Blob
}

interface ZipPreviewProps {
  blob: Blob
  /** Without this callback, the files are listed but can't be opened. */
  onOpenEntry?: (entry: OpenedEntry) => void
}

const TOO_LARGE = '该文件解压后超过 10MB，请下载后查看'
const UNREADABLE = '解压失败，该文件可能已加密'
/** How many rows are added at once. A small archive can list thousands of files, which would block the app. */
const ROWS = 300

/** Lists the files of an archive. They can be opened one at a time. */
export function ZipPreview({ blob, onOpenEntry }: ZipPreviewProps) {
  const archive = usePreparedContent(blob, listArchive, 'zip preview failed')
  const [rows, setRows] = useState(ROWS)
  const [openingPath, setOpeningPath] = useState<string>()
  const [failure, setFailure] = useState<{ path: string; text: string }>()

  const open = async (entry: ZipEntry) => {
    const { path, size } = entry
    if (openingPath !== undefined) return
    if (size > TEXT_PREVIEW_MAX_BYTES) {
      setFailure({ path, text: TOO_LARGE })
      return
    }
    setFailure(undefined)
    setOpeningPath(path)
    try {
      onOpenEntry?.({ path, blob: await extractEntry(entry) })
    } catch (reason) {
      appLogger.error('[FileMessage] zip entry extract failed', { path, error: failureText(reason) })
      setFailure({ path, text: reason instanceof ArchiveTooLarge ? TOO_LARGE : UNREADABLE })
    } finally {
      setOpeningPath(undefined)
    }
  }

  if (archive.state === 'loading') return <PreviewSpinner />
  if (archive.state === 'error') return <PreviewFailed text="压缩包解析失败，请下载后查看" />
  const entries = archive.content
  if (!entries.length) return <PreviewNotice text="压缩包为空" />
  return (
    <>
      <Summary entries={entries} packedSize={blob.size} canOpen={Boolean(onOpenEntry)} />
      <ul data-surface="content" className="shrink-0 divide-y divide-border overflow-hidden rounded-card">
        {entries.slice(0, rows).map((entry, at) => (
          <li key={at}>
            <EntryRow
              entry={entry}
              isOpening={openingPath === entry.path}
              isBusy={openingPath !== undefined}
              onOpen={onOpenEntry && !entry.isDir ? () => void open(entry) : undefined}
            />
            {failure?.path === entry.path && (
              <p role="alert" className="px-4 pb-2 text-xs text-destructive">
                {failure.text}
              </p>
            )}
          </li>
        ))}
      </ul>
      <LoadMoreTrigger hasMore={rows < entries.length} isLoading={false} onReached={() => setRows(rows + ROWS)} />
    </>
  )
}

interface SummaryProps {
  entries: readonly ZipEntry[]
  packedSize: number
  canOpen: boolean
}

function Summary({ entries, packedSize, canOpen }: SummaryProps) {
  const files = entries.filter(({ isDir }) => !isDir)
  const folders = entries.length - files.length
  const unpacked = files.reduce((sum, { size }) => sum + size, 0)
  const parts = [
    `共 ${files.length} 个文件`,
    folders > 0 && `${folders} 个文件夹`,
    `解压前 ${formatPreviewSize(packedSize)}`,
    `解压后 ${formatPreviewSize(unpacked)}`,
    canOpen && '点击文件可在线查看',
  ]
  return (
    <p
      title="解压前是压缩包体积，解压后是包内文件大小之和；图片/视频本身已压缩，两个数字可能接近"
      className="mb-3 px-1 text-xs text-muted-foreground tabular-nums"
    >
      {parts.filter(Boolean).join(' · ')}
    </p>
  )
}

interface EntryRowProps {
  entry: ZipEntry
  isOpening: boolean
  isBusy: boolean
  onOpen?: () => void
}

function EntryRow({ entry: { path, isDir, size }, isOpening, isBusy, onOpen }: EntryRowProps) {
  const Icon = isDir ? Folder : File
  const content = (
    <>
      <Icon size={18} aria-hidden className="shrink-0 text-muted-foreground" />
      <span title={path} className="min-w-0 flex-1 truncate">
        {path}
      </span>
      {!isDir && <span className="text-xs text-muted-foreground tabular-nums">{formatPreviewSize(size)}</span>}
    </>
  )
  const look = 'flex min-h-row w-full items-center gap-3 px-4 py-2.5 text-left text-sm'
  if (!onOpen) return <div className={look}>{content}</div>
  return (
    <button type="button" disabled={isBusy} onClick={onOpen} className={`${look} hover:bg-fill`}>
      {content}
      {isOpening ? (
        <Spinner className="size-4" label="正在解压" />
      ) : (
        <ChevronRight size={16} aria-hidden className="text-muted-foreground" />
      )}
    </button>
  )
}
