/*
 * Reads a chat archive on the device and shows its conversation, or the plain list of its files if
 * no conversation can be read from it. The parsed bundle supplies the messages and is handed on to
 * the media items, which take their files from it. Long conversations stay responsive because only
 * part of the rows is drawn at a time.
 */
import { useMemo } from 'react'
import { formatWechatRecordDateTime } from '@/media/files/chatRecordStats'
import type { ChatRecordPreviewProps } from '@/previews/archive/chatRecordPreview'
import { ZipPreview } from '@/previews/archive/ZipPreview'
import { usePreparedContent } from '@/previews/frame/usePreparedContent'
import { useVirtualRows } from '@/ui/lists/useVirtualRows'
import { Spinner } from '@/ui/page/Spinner'
import { conversationRows } from '../transcript/conversationRows'
import { Bubble, WechatRecordMessageRow } from '../transcript/WechatRecordMessageRow'
import { useIsOwnMessage } from '../useIsOwnMessage'
import { loadWechatRecordBundle, type WechatRecordBundle } from './WechatRecordBundle'
import { ZipMedium } from './ZipMedium'

type WechatRecordZipTranscriptProps = Omit<ChatRecordPreviewProps, 'fileId'>

/** A forwarded conversation, parsed from its archive on this device. */
export function WechatRecordZipTranscript(props: WechatRecordZipTranscriptProps) {
  const { blob, onOpenEntry } = props
  const read = usePreparedContent(blob, loadWechatRecordBundle)
  if (read.state === 'loading') return <Spinner className="m-auto my-16 size-8 text-muted-foreground" />
  // The loader returns null for an archive that is empty, too large, damaged or without a
  // conversation. All these cases end in the plain preview below, as does a failed read.
  if (read.state === 'ready' && read.content) return <Conversation {...props} bundle={read.content} />
  return (
    <>
      <p className="px-1 pb-3 text-xs text-muted-foreground">该文件不含聊天文本，已按普通压缩包展示</p>
      <ZipPreview {...{ blob, onOpenEntry }} />
    </>
  )
}

interface ConversationProps extends WechatRecordZipTranscriptProps {
  bundle: WechatRecordBundle
}

function Conversation({ bundle, filename, isPrivate, onOpenEntry }: ConversationProps) {
  const { messages, participants, firstTimestamp, lastTimestamp } = bundle.record
  const isOwnMessage = useIsOwnMessage()
  // Built from all messages, not just the drawn ones: a day label depends on the message before,
  // which may be outside the drawn part. The memo spares formatting every date again at each
  // scroll.
  const all = useMemo(() => conversationRows(messages, ({ timestamp }) => timestamp), [messages])
  const rows = useVirtualRows(all, {
    // Rows are identified by message id, the same one that the drawn row gets as its `id`.
    keyOf: ({ message }) => message.id,
    idOf: ({ message }) => message.id,
    idAttribute: 'data-message-id',
    opensAt: 'start',
  })
  // A time that can't be formatted drops out. With both, the line reads like 09:07 – 18:30 with
  // their dates; with one, it shows that one without a dash; with none, it is omitted.
  const range = [firstTimestamp, lastTimestamp].flatMap((time) => formatWechatRecordDateTime(time) ?? [])
  return (
    <section aria-label={`微信聊天记录 ${filename}`} className="min-w-0">
      <p className="px-1 text-xs text-muted-foreground tabular-nums">
        共 {messages.length} 条消息 · {participants.length} 位参与人
        {range.length > 0 && <span className="block">{range.join(' – ')}</span>}
      </p>
      <div>
        {rows.drawn.map(({ message, dayLabel, time }) => {
          // Decided per message and passed to both the row and its blocks, so they agree on whose
          // message it is.
          const isOwn = isOwnMessage(message.sender)
          return (
            <WechatRecordMessageRow
              key={message.id}
              id={message.id}
              sender={message.sender}
              {...{ dayLabel, time, isOwn }}
            >
              {message.blocks.map((block, at) =>
                block.type === 'text' ? (
                  <Bubble key={at} isOwn={isOwn}>
                    {block.text}
                  </Bubble>
                ) : (
                  <ZipMedium key={at} media={block.media} {...{ bundle, isOwn, isPrivate, onOpenEntry }} />
                ),
              )}
            </WechatRecordMessageRow>
          )
        })}
        {rows.tail}
      </div>
    </section>
  )
}
