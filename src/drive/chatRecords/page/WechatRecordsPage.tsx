/*
 * Lists the imported conversations page by page and opens one in the detail page on a click. The
 * search text passes through trimming and debouncing before it becomes the list's query. That
 * query is also the list's `key`, so each new search mounts a fresh `RecordList` instead of mixing
 * its rows with those of the last one. While a loaded record is unfinished, the list keeps
 * refreshing itself, and its row changes from a status text to message counts when the import is
 * done.
 */
import { MessagesSquare } from 'lucide-react'
import { useState } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { appRouter } from '@/core/navigation/appRouter'
import type { PagedListConfig } from '@/localdata/queryCache/PagedList'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import {
  formatWechatRecordDateTime,
  formatWechatRecordParticipants,
  formatWechatRecordRange,
} from '@/media/files/chatRecordStats'
import { wechatRecordsApi, type WechatRecord } from '@/services/wechatRecordsApi'
import { Button } from '@/ui/form/Button'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { StateNotice } from '@/ui/page/EmptyState'
import { ListGroup } from '@/ui/page/ListGroup'
import { SearchField } from '@/ui/page/SearchField'
import { Spinner } from '@/ui/page/Spinner'
import { isFinished } from '../importing/pollWechatRecordUntilReady'
import { STATUS_TEXTS } from '../importing/statusTexts'
import { LOAD_FAILED } from '../importing/useWechatRecordDetail'
import { ChatRecordMark } from '../transcript/ChatRecordMark'
import { useDebouncedText } from '../useDebouncedText'
import { RecordPageFrame } from './RecordPageFrame'

/**
 * Milliseconds between two refreshes while an import is running.
 */
const IMPORT_CHECK_MS = 3_000

/** All forwarded conversations, with a search in their titles and messages. */
export function WechatRecordsPage() {
  const [input, setInput] = useState('')
  // Trimming comes first, so a space typed after a word leaves the query and the list's `key` as
  // they were, and the list isn't mounted again.
  const query = useDebouncedText(input.trim())
  return (
    <RecordPageFrame title="微信聊天记录" leading={<MessagesSquare size={20} aria-hidden className="mr-1 shrink-0" />}>
      <SearchField aria-label="搜索标题和聊天内容" placeholder="搜索标题和聊天内容" value={input} onChange={setInput} />
      <RecordList key={query} query={query} />
    </RecordPageFrame>
  )
}

/**
 * Describes the list for one search text. `q` must appear both in `params` and in the request,
 * because the two together tie the stored list to what was fetched.
 */
const listOf = (q: string): PagedListConfig<WechatRecord> => ({
  domain: 'wechat-records',
  op: 'list',
  params: { q },
  pageSize: 20,
  getId: ({ id }) => id,
  // The first argument isn't needed, as `q` comes from the enclosing function. An empty search is
  // passed as undefined, which means no search at all.
  fetchPage: (_, limit, cursor) => wechatRecordsApi.listRecords({ cursor, limit, q: q || undefined }),
})

function RecordList({ query }: { query: string }) {
  // Only loaded rows decide about polling: an unfinished record on a page that hasn't been loaded
  // doesn't start it, and it ends when the last loaded record is finished.
  const { items, loading, loadingMore, hasMore, hasFailed, loadMore, refresh } = useLocalFirstPagedList(listOf(query))
  // The number of messages is only known when the import has ended.
  usePolling({
    enabled: items.some((record) => !isFinished(record)),
    intervalMs: IMPORT_CHECK_MS,
    pollImmediately: false,
    onPoll: () => refresh(),
  })
  // The spinner and the error below replace the list only while it has no rows. A refresh that is
  // running or has failed therefore never hides rows that are already there.
  if (loading && !items.length) return <Spinner className="m-auto text-muted-foreground" />
  if (hasFailed && !items.length)
    return (
      <OfflineEmptyState title={LOAD_FAILED} retryLabel="重新加载" onRetry={() => void refresh()} className="m-auto" />
    )
  // Neither loading nor failed, so the list really is empty. The text depends on whether a search
  // was made.
  if (!items.length)
    return (
      <StateNotice
        mark={<ChatRecordMark />}
        title={query ? '没有匹配的记录' : '还没有微信聊天记录'}
        text={query ? '换个关键词试试' : '把微信「聊天记录」zip 发给管家，整理后会在这里出现'}
        className="m-auto"
      />
    )
  return (
    <>
      <ListGroup>
        {items.map((record) => (
          <WechatRecordRow key={record.id} record={record} />
        ))}
      </ListGroup>
      {hasMore && (
        <Button variant="secondary" busy={loadingMore} onClick={() => void loadMore()}>
          {loadingMore ? '加载中…' : '加载更多'}
        </Button>
      )}
    </>
  )
}

function WechatRecordRow({ record }: { record: WechatRecord }) {
  // A missing status counts as `ready`. `STATUS_TEXTS` has no entry for that, so the row shows its
  // counts.
  const { id, participants, messageCount, mediaCount, startAt, endAt, updatedAt, status = 'ready' } = record
  const title = record.title || '微信聊天记录'
  // Pending, processing and failed records show their status in place of the counts. A ready
  // record with 120 messages and 3 media gives "120 条消息 · 3 个媒体", and without media just "120
  // 条消息". Empty facts are skipped. Each text is also its element's React key, so no two facts of a
  // row may be equal.
  const facts = [
    formatWechatRecordParticipants(participants),
    STATUS_TEXTS[status] ?? `${messageCount} 条消息${mediaCount > 0 ? ` · ${mediaCount} 个媒体` : ''}`,
    formatWechatRecordRange(startAt, endAt),
    `更新于 ${formatWechatRecordDateTime(updatedAt) ?? '—'}`,
  ]
  // The id is encoded because the detail page reads it back with `URLSearchParams`, where a raw
  // `&` or `+` would change it.
  return (
    <button
      type="button"
      aria-label={`打开聊天记录 ${title}`}
      onClick={() => appRouter.push(`/wechat-records/detail?id=${encodeURIComponent(id)}`)}
      className="relative flex w-full gap-3 px-4 py-3 text-left -outline-offset-2 transition-colors before:absolute before:top-0 before:right-0 before:left-15.5 before:h-px before:bg-border first:before:hidden hover:bg-fill"
    >
      <ChatRecordMark />
      <span className="min-w-0 flex-1 md:text-sm">
        <span className="block truncate">{title}</span>
        {facts.map(
          (fact) =>
            fact && (
              <span key={fact} className="block truncate text-xs text-muted-foreground tabular-nums">
                {fact}
              </span>
            ),
        )}
      </span>
    </button>
  )
}
