import { useEffect, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { messageOf } from '@/core/text/messageOf'
import { workspaceApi } from '@/services/workspaceApi'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { Surface } from '@/ui/overlays/Surface'
import { formatDeviceDateTime } from '../records/recordTexts'

interface WorkspaceHistorySheetProps {
  open: boolean
  onClose: () => void
  liveId?: string
  onSelect: (versionId: string) => void
}

const SOURCES: Partial<Record<string, string>> = { template: '模板', ai: 'AI 改版' }

/** All versions. Choosing one opens its preview, from which it can be restored. */
export const WorkspaceHistorySheet = ({ open, onClose, ...list }: WorkspaceHistorySheetProps) => (
  <BottomSheet open={open} onClose={onClose} title="版本历史" subtitle="打开预览后可恢复页面布局，已有记录继续保留。">
    <VersionList {...list} />
  </BottomSheet>
)

type HistoryPage = Awaited<ReturnType<typeof workspaceApi.history>>

function VersionList({ liveId, onSelect }: Pick<WorkspaceHistorySheetProps, 'liveId' | 'onSelect'>) {
  const { canWork } = usePageActivity()
  const [cursors, setCursors] = useState<(string | undefined)[]>([undefined])
  const [read, setRead] = useState<{ cursor?: string; page?: HistoryPage; error?: string }>()
  const cursor = cursors.at(-1)
  const page = read?.page
  const loading = canWork && (!read || read.cursor !== cursor)
  const error = read?.error

  useEffect(() => {
    if (!canWork) return
    const request = new AbortController()
    const { signal } = request
    workspaceApi.history(cursor, signal).then(
      (answer) => !signal.aborted && setRead({ cursor, page: answer }),
      (failure: unknown) => {
        // The versions that are already listed stay.
        if (!signal.aborted) setRead((before) => ({ ...before, cursor, error: messageOf(failure, '版本读取失败') }))
      },
    )
    return () => request.abort()
  }, [canWork, cursor])

  const next = page?.nextCursor
  return (
    <div className="grid gap-3 pt-2">
      {error && (
        <p role="alert" className="text-sm text-destructive">
          {error}
        </p>
      )}
      {!page && loading && <p className="py-10 text-center text-sm text-muted-foreground">正在读取版本…</p>}
      {!!page?.items.length && (
        <Surface className="overflow-hidden rounded-card">
          {page.items.map(({ id, summary, source, createdAt }) => (
            <button
              key={id}
              type="button"
              disabled={loading}
              onClick={() => onSelect(id)}
              className="grid min-h-row w-full content-center gap-0.5 border-border px-4 py-2.5 text-left text-sm -outline-offset-2 transition-colors not-first:border-t hover:bg-fill"
            >
              <span>
                {summary}
                {id === liveId && ' · 当前使用'}
              </span>
              <span className="text-xs text-muted-foreground tabular-nums">
                {SOURCES[source] ?? source} · {formatDeviceDateTime(createdAt)}
              </span>
            </button>
          ))}
        </Surface>
      )}
      <div className="flex justify-between">
        <Button
          variant="ghost"
          size="sm"
          disabled={loading || cursors.length === 1 || !canWork}
          onClick={() => setCursors(cursors.slice(0, -1))}
        >
          上一页
        </Button>
        <Button
          variant="ghost"
          size="sm"
          disabled={loading || !next || !canWork}
          onClick={() => next && setCursors([...cursors, next])}
        >
          更早版本
        </Button>
      </div>
    </div>
  )
}
