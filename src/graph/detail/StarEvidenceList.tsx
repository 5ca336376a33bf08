import { ChevronRight } from 'lucide-react'
import { Link } from 'wouter'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GraphApi, type StarEvidence } from '@/services/GraphApi'
import { Button } from '@/ui/form/Button'

const EVIDENCE_SOURCES: Readonly<Record<string, { label: string; route?: string }>> = {
  diary: { label: '日记', route: '/diary-detail' },
  note: { label: '随记' },
  chat: { label: '聊天原文' },
  goal: { label: '目标', route: '/goal-detail' },
  key_result: { label: '关键结果' },
  todo: { label: '待办' },
  project: { label: '项目', route: '/project-detail' },
  relaxation: { label: '练习汇总' },
  relaxation_session: { label: '练习记录' },
  legacy_node: { label: '合并前的岚汐' },
}

/**
 * The quote from these sources may be just a name. So the list also shows the `claim`: what the server learned from the
 * source.
 */
const WITH_CLAIM = ['key_result', 'todo']

export function StarEvidenceList({ starId }: { starId: string }) {
  const {
    data: records,
    isInitialLoading,
    isRefreshing,
    refresh,
  } = useLocalFirstQuery({
    key: ['profile', 'evidence', { starId }],
    schema: 1,
    // The quotes may be from messages that become private, so they aren't stored on the device.
    policy: { persistent: false },
    fetcher: () => GraphApi.getEvidence(starId),
  })
  if (!records && (isInitialLoading || isRefreshing))
    return (
      <p role="status" className="border-t border-border py-3 text-muted-foreground">
        正在读取记录…
      </p>
    )
  if (!records)
    return (
      <div className="border-t border-border py-2">
        <Button variant="secondary" size="sm" onClick={() => void refresh()}>
          读取失败，重试
        </Button>
      </div>
    )
  if (!records.length) return <p className="border-t border-border py-3 text-muted-foreground">暂无可追溯的证据记录</p>
  return (
    <ul>
      {records.map((record) => (
        <EvidenceRow key={record.revision} record={record} />
      ))}
    </ul>
  )
}

function EvidenceRow({ record }: { record: StarEvidence }) {
  const { kind, sourceType, sourceId, quote, claim } = record
  const observedAt = new Date(record.observedAt)
  const { label = '原始记录', route } = EVIDENCE_SOURCES[sourceType] ?? {}
  return (
    <li className="grid justify-items-start gap-1 border-t border-border py-3">
      <span className="flex w-full items-center justify-between gap-3">
        <b className="font-semibold">{kind === 'state' ? '状态更新' : label}</b>
        {observedAt.getTime() > 0 && (
          <time dateTime={record.observedAt} className="text-xs text-muted-foreground tabular-nums">
            {observedAt.toLocaleDateString()}
          </time>
        )}
      </span>
      <p className="font-serif leading-reading wrap-anywhere whitespace-pre-line">
        {kind === 'legacy' ? '已保留旧岚汐的描述和来源。' : quote || claim}
      </p>
      {WITH_CLAIM.includes(sourceType) && claim && quote && (
        <p className="text-xs wrap-anywhere text-muted-foreground">{claim}</p>
      )}
      {route && (
        <Link
          href={`${route}?id=${encodeURIComponent(sourceId)}`}
          className="relative inline-flex items-center gap-1 text-xs text-primary after:absolute after:-inset-x-2 after:-inset-y-3"
        >
          查看原始记录
          <ChevronRight size={14} aria-hidden />
        </Link>
      )}
    </li>
  )
}
