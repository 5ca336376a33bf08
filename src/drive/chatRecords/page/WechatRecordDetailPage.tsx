/*
 * Reads a record's id from the address and shows that record in the state `useWechatRecordDetail`
 * reports. The hook owns loading, polling and retrying, and the components here only turn its
 * `phase`, `record` and `error` into a view. Without a record, the whole page is a notice or a
 * spinner. With one, the head stays visible in every phase, and below it come the messages once
 * the phase is `ready`, or else the progress box. Both retry buttons call the hook's `refresh`.
 */
import { CircleAlert, RefreshCw } from 'lucide-react'
import { useSearch } from 'wouter/use-browser-location'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { formatWechatRecordDateTime, formatWechatRecordRange } from '@/media/files/chatRecordStats'
import type { WechatRecord } from '@/services/wechatRecordsApi'
import { Button } from '@/ui/form/Button'
import { CachedContentNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { Card } from '@/ui/page/Card'
import { StateNotice } from '@/ui/page/EmptyState'
import { Spinner } from '@/ui/page/Spinner'
import { STATUS_TEXTS } from '../importing/statusTexts'
import { LOAD_FAILED, useWechatRecordDetail, type WechatRecordDetail } from '../importing/useWechatRecordDetail'
import { ChatRecordMark } from '../transcript/ChatRecordMark'
import { WechatRecordConversation } from '../transcript/WechatRecordTranscript'
import { RecordPageFrame } from './RecordPageFrame'

/** One forwarded conversation: its details, the progress of its import, and then its messages. */
export function WechatRecordDetailPage() {
  // A missing and an empty `id` are treated alike: the notice appears, and `RecordById` with its
  // hook isn't mounted at all.
  const id = new URLSearchParams(useSearch()).get('id') ?? ''
  return (
    <RecordPageFrame title="聊天记录" fallbackPath="/wechat-records">
      {id ? (
        <RecordById key={id} id={id} />
      ) : (
        <OfflineEmptyState title="缺少记录 id" description="请从聊天记录列表重新打开这条记录" className="m-auto" />
      )}
    </RecordPageFrame>
  )
}

/**
 * The order of the checks matters: each one relies on the cases that the earlier ones have already
 * handled.
 */
function RecordById({ id }: { id: string }) {
  const detail = useWechatRecordDetail(id)
  const isOnline = useOnlineStatus()
  const { record, phase, error, refresh } = detail
  // Must come before the check for `failed`. Offline and with nothing cached, the hook ends in
  // `failed` without an error, which would otherwise appear as a failed load with a reload button.
  if (!record && !isOnline)
    return (
      <OfflineEmptyState
        title="暂无离线内容"
        description="当前离线，这条聊天记录还没有缓存；联网后打开过一次，断网也能查看"
        className="m-auto"
      />
    )
  // A failure that still has a record isn't handled here. It goes on to the head and the progress
  // box, so the known details stay on screen.
  if (!record && phase === 'failed')
    return (
      <StateNotice
        mark={<CircleAlert size={36} strokeWidth={1.25} aria-hidden className="text-muted-foreground" />}
        title={error ?? LOAD_FAILED}
        className="m-auto"
      >
        <Button variant="secondary" onClick={refresh}>
          <RefreshCw size={16} aria-hidden />
          重新加载
        </Button>
      </StateNotice>
    )
  // Covers more than the first load: while the server refuses to deliver a record that it is still
  // processing, the phase is `processing` and there is no record yet.
  if (!record) return <Spinner className="m-auto text-muted-foreground" />
  return (
    <>
      {!isOnline && <CachedContentNotice description="当前离线，显示的是上次缓存的聊天记录" />}
      <RecordHead record={record} detail={detail} />
      {phase === 'ready' ? (
        <WechatRecordConversation record={record} />
      ) : (
        <Progress record={record} detail={detail} isOnline={isOnline} />
      )}
    </>
  )
}

/**
 * `detail.record` may be undefined. `record` is the same object after `RecordById` has checked
 * that it exists.
 */
interface RecordPartProps {
  record: WechatRecord
  detail: WechatRecordDetail
}

function RecordHead({ record, detail }: RecordPartProps) {
  const { title, participants, messageCount, mediaCount, sources, startAt, endAt, updatedAt, truncated } = record
  // Parts that don't apply become false, undefined or 0 and are filtered out before joining. With
  // 12 messages, no media and one source, the line reads "12 条消息 · 1 个来源文件".
  const counts = [
    `${messageCount} 条消息`,
    mediaCount > 0 && `${mediaCount} 个媒体`,
    sources?.length && `${sources.length} 个来源文件`,
  ]
  return (
    <Card className="flex gap-3 text-xs leading-5 text-muted-foreground tabular-nums">
      <ChatRecordMark />
      <div className="min-w-0 flex-1">
        <h2 className="truncate text-base font-semibold text-foreground">{title || '微信聊天记录'}</h2>
        {participants.length > 0 && <p className="truncate">{participants.join('、')}</p>}
        <p>{counts.filter(Boolean).join(' · ')}</p>
        <p>{formatWechatRecordRange(startAt, endAt) ?? '—'}</p>
        <p>更新于 {formatWechatRecordDateTime(updatedAt) ?? '—'}</p>
        {truncated && (
          <p className="mt-2 rounded-inner bg-warning-soft px-2 py-1 text-warning">记录过长，仅导入了前面的部分消息</p>
        )}
        {detail.phase !== 'ready' && <WechatRecordStatusChip record={record} detail={detail} />}
      </div>
    </Card>
  )
}

/**
 * A status without an entry in `STATUS_TEXTS` is shown as it is after "记录状态：". The button appears
 * only in the phase `failed`. Its `refresh` clears the polling result, including the error that
 * keeps the hook from polling, and fetches the record again.
 */
function WechatRecordStatusChip({ record: { status = 'ready', error }, detail }: RecordPartProps) {
  return (
    <p className="mt-2 flex flex-wrap items-center gap-2">
      {STATUS_TEXTS[status] ?? `记录状态：${status}`}
      {error && `（${error}）`}
      {detail.phase === 'failed' && (
        <Button variant="secondary" size="xs" onClick={detail.refresh}>
          <RefreshCw size={14} aria-hidden />
          重试整理
        </Button>
      )}
    </p>
  )
}

function Progress({ record, detail, isOnline }: RecordPartProps & { isOnline: boolean }) {
  // The spinner promises that something is going on, so it needs both a connection and an import
  // that hasn't failed. Offline, the hook pauses its polling and resumes it with the connection,
  // as the text says. After a failure online, the status text is left out and only the error
  // remains.
  const isWaiting = isOnline && detail.phase !== 'failed'
  return (
    <div
      role="status"
      className="grid justify-items-center gap-3 rounded-card border border-border px-6 py-10 text-center text-sm text-muted-foreground"
    >
      {isWaiting ? <Spinner /> : <CircleAlert size={24} strokeWidth={1.5} aria-hidden />}
      {isOnline
        ? detail.phase !== 'failed' && (STATUS_TEXTS[record.status ?? ''] ?? '正在等待整理完成…')
        : '当前离线，这条记录还没有整理完成，联网后会自动继续'}
      {detail.phase === 'failed' && detail.error && <p className="text-warning">{detail.error}</p>}
    </div>
  )
}
