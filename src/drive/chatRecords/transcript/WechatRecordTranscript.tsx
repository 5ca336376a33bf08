/*
 * Shows one imported chat record in two stages. The outer stage follows the import and offers a
 * retry if it fails; once the record is ready, the inner stage loads its messages page by page.
 * Search box, retry and the button for older messages all act on the same message store, whose
 * state decides what the list shows. A search result is loaded first, then marked and scrolled to
 * after its row has been drawn. Each message is drawn as a row whose blocks are text bubbles or
 * media items.
 */
import { RefreshCw } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { useScrollAnchor } from '@/chat/engine/scroll/useScrollAnchor'
import { formatWechatRecordParticipants, formatWechatRecordRange } from '@/media/files/chatRecordStats'
import type { WechatRecord, WechatRecordMessage } from '@/services/wechatRecordsApi'
import { Button } from '@/ui/form/Button'
import { nearestScroller } from '@/ui/layout/nearScroller'
import { gentleScroll } from '@/ui/layout/reducedMotion'
import { StateNotice } from '@/ui/page/EmptyState'
import { Spinner } from '@/ui/page/Spinner'
import { useWechatRecordDetail } from '../importing/useWechatRecordDetail'
import { useIsOwnMessage } from '../useIsOwnMessage'
import { ChatRecordMark } from './ChatRecordMark'
import { conversationRows } from './conversationRows'
import { useWechatRecordMessages } from './useWechatRecordMessages'
import { WechatRecordMediaItem } from './WechatRecordMediaItem'
import { Bubble, WechatRecordMessageRow } from './WechatRecordMessageRow'
import { WechatRecordSearchBox } from './WechatRecordSearchBox'

/** Loads an imported conversation and shows it as soon as its import has finished. */
export const WechatRecordTranscript = ({ recordId }: { recordId: string }) => (
  <Transcript key={recordId} recordId={recordId} />
)

/**
 * Must be keyed by `recordId`, as above. The message store further down is created once per mount,
 * so without a remount it would go on loading the messages of the previous record.
 */
function Transcript({ recordId }: { recordId: string }) {
  const { phase, record, error, refresh } = useWechatRecordDetail(recordId)
  // The messages are requested only from here on, because mounting the conversation is what starts
  // their loading.
  if (phase === 'ready' && record) return <WechatRecordConversation record={record} />
  // Anything that is neither ready nor failed falls through to the spinner, including a ready
  // phase that has no record yet.
  if (phase === 'failed')
    return (
      <StateNotice mark={<ChatRecordMark />} title={error ?? '聊天记录加载失败，请稍后重试'} className="m-auto">
        <Button variant="secondary" onClick={refresh}>
          <RefreshCw size={16} aria-hidden />
          重新加载
        </Button>
      </StateNotice>
    )
  return (
    <p role="status" className="m-auto flex items-center gap-2 py-16 text-sm text-muted-foreground">
      <Spinner />
      {phase === 'processing' && '正在整理聊天记录…'}
    </p>
  )
}

/** The newest messages of a record. The user can load older ones and jump to a search result. */
export function WechatRecordConversation({ record }: { record: WechatRecord }) {
  const { id, title } = record
  const pages = useWechatRecordMessages(id)
  // `loading` replaces the whole list with a spinner, while `loadingOlder` keeps the messages on
  // screen and only makes the button busy.
  const { messages, focusSeq, hasMore, loading, loadingOlder, error } = pages
  const isOwnMessage = useIsOwnMessage()
  const list = useRef<HTMLDivElement>(null)
  const scroller = useRef<HTMLElement>(null)
  // Watches the id of the first message, which changes when older messages are put above it.
  const holdPlace = useScrollAnchor(scroller, messages[0]?.id)
  // Once is enough: the list element is drawn in every state, even while loading, so the ref is
  // set by the time this runs.
  useEffect(() => {
    scroller.current = list.current && nearestScroller(list.current)
  }, [])
  // Scrolls to the search result once. `loadingOlder` isn't a dependency: loading older messages must not scroll back
  // to it.
  useEffect(() => {
    // `focusSeq` is set when the jump starts, but the row exists only after loading. This also
    // makes a second jump to the same message scroll again, since `loading` changes to true and
    // back.
    if (focusSeq === undefined || loading) return
    // Finds nothing if the jump failed and the message isn't among those still shown. Then the
    // list stays where it is.
    const row = list.current?.querySelector('[aria-current]')
    row?.scrollIntoView({ block: 'center', behavior: gentleScroll() })
  }, [focusSeq, loading])

  return (
    <section aria-label={`微信聊天记录 ${title}`} className="grid min-w-0 gap-4">
      <Summary record={record} />
      <WechatRecordSearchBox
        recordId={id}
        onChoose={(seq) => void pages.jumpToSeq(seq)}
        onCleared={() => focusSeq !== undefined && void pages.reload()}
      />
      {error && (
        <p role="alert" className="flex items-center justify-between gap-3 text-sm text-warning">
          {error}
          {!messages.length && (
            <Button variant="secondary" size="sm" onClick={() => void pages.reload()}>
              重试
            </Button>
          )}
        </p>
      )}
      <div ref={list} className="-mt-4 flex min-w-0 flex-col">
        {hasMore && (
          <Button
            variant="secondary"
            size="sm"
            busy={loadingOlder}
            disabled={loading}
            className="mt-4 self-center"
            onClick={() => {
              // Has to come before `loadOlder`, while the list is still as the user sees it.
              holdPlace()
              void pages.loadOlder()
            }}
          >
            {loadingOlder ? '正在加载…' : '加载更早的消息'}
          </Button>
        )}
        {loading ? (
          <Spinner className="mx-auto my-16 text-muted-foreground" />
        ) : messages.length ? (
          conversationRows(messages, ({ sentAt }) => sentAt).map(({ message, dayLabel, time }) => {
            const isOwn = isOwnMessage(message.sender)
            return (
              <WechatRecordMessageRow
                key={message.id}
                id={message.id}
                sender={message.sender}
                {...{ dayLabel, time, isOwn }}
                isMarked={message.seq === focusSeq}
              >
                <Blocks message={message} isOwn={isOwn} />
              </WechatRecordMessageRow>
            )
          })
        ) : (
          !error && (
            <p role="status" className="py-16 text-center text-sm text-muted-foreground">
              没有可显示的消息
            </p>
          )
        )}
        {/* The search result is the last loaded message. It can only be scrolled to the middle if there is space below
            it. */}
        {focusSeq !== undefined && !loading && <div className="h-[40dvh]" />}
      </div>
    </section>
  )
}

/**
 * Parts without a value are left out: the number of participants if there are none, and the last
 * line unless the record was truncated.
 */
function Summary({ record }: { record: WechatRecord }) {
  const { title, messageCount, participants, startAt, endAt, truncated } = record
  return (
    // If a name and the details next to it don't fit on one line, the details wrap.
    <header className="grid grid-cols-1 gap-y-0.5 px-1 text-xs text-muted-foreground tabular-nums *:flex *:flex-wrap *:items-baseline *:justify-between *:gap-x-3">
      <div>
        <h2 className="max-w-full truncate text-sm font-semibold text-foreground">{title}</h2>
        <p>
          共 {messageCount} 条消息
          {participants.length > 0 && ` · ${participants.length} 位参与人`}
        </p>
      </div>
      <div>
        <p className="max-w-full truncate">{formatWechatRecordParticipants(participants)}</p>
        <p>{formatWechatRecordRange(startAt, endAt)}</p>
      </div>
      {truncated && <p>（消息过多已截断）</p>}
    </header>
  )
}

/**
 * The blocks of a message have no id of their own that covers text too, so their position is the
 * key.
 */
const Blocks = ({ message, isOwn }: { message: WechatRecordMessage; isOwn: boolean }) =>
  message.blocks.map((block, at) => {
    // An empty text draws nothing, rather than an empty bubble.
    if (block.type === 'text')
      return (
        block.text && (
          <Bubble key={at} isOwn={isOwn}>
            {block.text}
          </Bubble>
        )
      )
    // A media block only refers to its file by id; details such as the size are in
    // `message.media`. If there is no entry with that id, a substitute of kind `other` and unknown
    // size is made from the block, so the item still appears in its place.
    const { id, marker, filename } = block.media
    const media = message.media.find((each) => each.id === id)
    return (
      <WechatRecordMediaItem
        key={at}
        isOwn={isOwn}
        media={media ?? { id, marker, filename, kind: 'other', size: null }}
      />
    )
  })
