/*
 * Loads the share behind a public link and renders it read-only. `read` and the render function
 * are both handed to `PublicLinkFrame`, and the render function turns a loaded share into a head
 * card, the messages in the order they arrived, and a footer. The page itself holds no state.
 */
import { Share2 } from 'lucide-react'
import { isNotFound } from '@/core/http/ApiError'
import { formatMonthDayTime } from '@/core/text/dateTexts'
import { PublicSharesApi } from '@/services/PublicSharesApi'
import { Card } from '@/ui/page/Card'
import { PublicLinkFrame } from '@/ui/page/PublicLinkFrame'
import { SharedMessage } from './SharedMessage'

const read = (token: string) =>
  PublicSharesApi.getPublic(token).catch((failure: unknown) => {
    // A missing share becomes `null`, a regular result, so it stays distinct from a request that
    // failed.
    if (isNotFound(failure)) return null
    // Other failures, such as a lost connection, must still reject, or they would look like a
    // missing share.
    throw failure
  })

/** Shows the messages of a public link. */
export const SharedMessagePage = () => (
  <PublicLinkFrame
    title="分享内容"
    mark={<Share2 size={36} strokeWidth={1.25} aria-hidden />}
    offline="分享内容需要联网后才能查看；联网后可重新打开该分享链接。"
    read={read}
  >
    {({ title, authorName, messageCount, sharedAt, messages }) => (
      <div className="flex flex-col gap-4 pt-2 pb-[calc(var(--safe-area-bottom)+2rem)]">
        <Card>
          <h1 className="truncate text-base font-semibold">{title}</h1>
          <p className="mt-1 text-xs text-muted-foreground">
            {authorName} 分享 · {messageCount} 条消息 · {formatMonthDayTime(sharedAt)}
          </p>
        </Card>
        {messages.map((message) => (
          <SharedMessage key={message.id} message={message} />
        ))}
        <footer className="pt-4 text-center text-xs text-muted-foreground">
          由「岚汐记」分享 · 链接持有者可查看，作者可随时取消
        </footer>
      </div>
    )}
  </PublicLinkFrame>
)
