import { LoaderCircle, Phone } from 'lucide-react'
import { useState } from 'react'
import { CARD_RULE, CARD_STACK, CardHead, CardLink } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { MarkdownRenderer } from '@/markdown/MarkdownRenderer'
import type { CallRecord } from '@/services/AiApi'
import { DEFAULT_ASSISTANT_NAME } from '@/services/assistantName'
import { CallRecordingPlayer } from './CallRecordingPlayer'
import { formatCallStartTime } from './callTimes'
import { CallTranscriptSheet } from './CallTranscriptSheet'
import { useCallRecordRefresh } from './useCallRecordRefresh'

/** A call with the assistant: its summary, its recording and its transcript. */
export function CallCard({ card: call, inChat = false }: ChatCardProps<CallRecord>) {
  const { durationSec, transcript, createdAt } = call
  const { summaryStatus, summary, audioUrl } = useCallRecordRefresh(call, { audioSelfHeal: inChat })
  const [isOpen, setOpen] = useState(false)
  const start = formatCallStartTime(createdAt, durationSec)
  return (
    <>
      <MessageCardShell
        inChat={inChat}
        className={CARD_STACK}
        onClick={() => setOpen(true)}
        openLabel={!transcript?.length && '打开通话内容'}
      >
        <CardHead
          icon={<IconTile icon={Phone} />}
          title={`与${DEFAULT_ASSISTANT_NAME}通话`}
          line={start && `开始于 ${start}`}
        />
        <CallSummary status={summaryStatus} summary={summary} />
        {audioUrl && <CallRecordingPlayer audioUrl={audioUrl} callSeconds={durationSec} />}
        {!!transcript?.length && (
          <CardLink onClick={() => setOpen(true)}>查看通话内容（{transcript.length} 轮）</CardLink>
        )}
      </MessageCardShell>
      <CallTranscriptSheet call={{ ...call, audioUrl }} open={isOpen} onClose={() => setOpen(false)} />
    </>
  )
}

/** Renders nothing if the call has no summary, for example because nobody spoke. */
function CallSummary({ status, summary = '' }: { status?: string; summary?: string }) {
  const isPending = status === 'pending'
  const hasFailed = status === 'failed'
  if (!isPending && !hasFailed && !summary.trim()) return null
  return (
    <section className={CARD_RULE}>
      <h4 className="mb-1 text-xs text-muted-foreground">通话总结</h4>
      {isPending && (
        <p role="status" className="flex items-center gap-2 text-muted-foreground">
          <LoaderCircle size={16} className="animate-spin" aria-hidden />
          总结生成中…
        </p>
      )}
      {hasFailed && <p className="text-muted-foreground">总结生成失败</p>}
      {!isPending && !hasFailed && <MarkdownRenderer content={summary} />}
    </section>
  )
}
