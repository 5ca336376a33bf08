/*
 * Builds the chat card of a notification. The message is first split into its text and the things
 * it is about, and each part of the card appears only if its data is there. A digest takes the
 * place of the text; other text goes to NoticeText, which folds it when it is too long. Goals,
 * habits and the scheduled task follow below, each with its own way to open or act on it.
 */
import { CARD_STACK, CardHead, CardLink } from '@/chat/cards/CardParts'
import { ChatMarkdown } from '@/chat/cards/ChatMarkdown'
import { ExpandToggle } from '@/chat/cards/content/ExpandToggle'
import { ProactiveCardActions } from '@/chat/cards/content/ProactiveCardActions'
import { useCollapsibleMeasure } from '@/chat/cards/content/useCollapsibleMeasure'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import type { ChatMessage } from '@/chat/engine/types'
import { appRouter } from '@/core/navigation/appRouter'
import { actionSegmentHref, SCHEDULE_SHEET_HREF } from '@/core/pages/actionHub'
import { stripLeadingCheckMarks } from '@/markdown/stripLeadingCheckMarks'
import { noticeNotificationKey } from '@/services/notices/unreadNotifications'
import { useMarkdownThemeStore } from '@/shell/theme/markdownTheme'
import { VelmorineTask } from '@/ui/icons/brandIcons'
import { FOLDED_STYLE } from '@/ui/page/foldedText'
import { DailyDigestCard } from '../digest/DailyDigestCard'
import { useDigestRead } from '../digest/useDigestRead'
import { formatEveningReview } from './formatEveningReview'
import { HabitCheckInList } from './HabitCheckInList'
import { readNoticeDetails, type DigestCard } from './noticeDetails'
import { NoticeGoals } from './NoticeGoals'
import { noticeTypeOf } from './noticeTypes'
import { useMarkSeenOnView } from './useMarkSeenOnView'

/** A notification from the assistant or the system, as a card in the chat. */
export function NoticeCard({ message }: { message: ChatMessage }) {
  const { id, content = '', noticeType, createdAt, cardType } = message
  const { task, goals, habits, digest } = readNoticeDetails(message)
  const seenRef = useMarkSeenOnView([noticeNotificationKey(id)])
  const { label, icon: Icon } = noticeTypeOf(noticeType)
  // Trimmed first so that check marks after leading spaces are found, and again for the spaces
  // they leave behind. If nothing remains, no text is shown.
  const text = stripLeadingCheckMarks(content.trim()).trim()
  const body = noticeType === 'evening_review' ? formatEveningReview(text) : text
  // A deleted goal can't be opened. So its link is left out, and the button below the text too.
  const remainingGoals = goals.filter(({ deleted }) => !deleted)
  // The text of a habit reminder is left out, as the list of habits stands for it. The proactive
  // actions need every goal to exist: with two goals of which one is deleted, 1 differs from 2, so
  // the link to the other goal stays but the actions go. Without goals, 0 equals 0 and they are
  // shown.
  return (
    <div ref={seenRef} className="w-full">
      <MessageCardShell inChat className={CARD_STACK}>
        <CardHead
          icon={
            <span className="grid size-8.5 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile)">
              <Icon size={20} aria-hidden />
            </span>
          }
          title={<span title={task?.title}>{task?.title ? `定时任务 · ${task.title}` : label}</span>}
          end={<span className="shrink-0 text-xs text-muted-foreground">系统通知</span>}
        />
        {digest ? (
          <NoticeDigest digest={digest} />
        ) : (
          body &&
          noticeType !== 'habit_reminder' && <NoticeText body={body} isReport={noticeType === 'schedule_task'} />
        )}
        {remainingGoals.length > 0 && <NoticeGoals goals={remainingGoals} />}
        {habits.length > 0 && <HabitCheckInList habits={habits} createdAt={createdAt} />}
        {task && !task.deleted && (
          <CardLink onClick={() => appRouter.push(`${SCHEDULED}&taskId=${encodeURIComponent(task.id)}`)}>
            <VelmorineTask size={16} aria-hidden />
            查看定时任务{task.scheduleText && ` · ${task.scheduleText}`}
          </CardLink>
        )}
        {noticeType === 'system_schedule_paused' && (
          <CardLink onClick={() => appRouter.push(SCHEDULE_SHEET_HREF)}>
            <VelmorineTask size={16} aria-hidden />
            打开定时任务
          </CardLink>
        )}
        {cardType?.startsWith('proactive:') && remainingGoals.length === goals.length && (
          <ProactiveCardActions message={message} showGoalTitle={false} />
        )}
      </MessageCardShell>
    </div>
  )
}

/**
 * Must already contain a query, because the task link appends `&taskId=` to it. It may stand below
 * NoticeCard, which reads it only on a click, after the module has loaded.
 */
const SCHEDULED = actionSegmentHref('tasks', 'scheduled')

function NoticeDigest({ digest }: { digest: DigestCard }) {
  // The digest is message data that was merely cast to its type, so the date is checked here:
  // useDigestRead compares dates as strings.
  const { isUnread, markRead } = useDigestRead(typeof digest.date === 'string' ? digest.date : '')
  return <DailyDigestCard card={digest} embedded unread={isUnread} onOpen={markRead} />
}

/**
 * Length in UTF-16 units, not in words or lines.
 */
const LONG_REPORT = 160

function NoticeText({ body, isReport }: { body: string; isReport: boolean }) {
  const { measureRef, isOverflowing, expandedInline, expand, collapse } = useCollapsibleMeasure({ measureKey: body })
  const hasOwnStyle = useMarkdownThemeStore(({ mdTheme }) => mdTheme !== 'default')
  // A report gets the briefing layout only while the user has the default Markdown theme, so that
  // a chosen theme isn't overridden. It must also be long or have a heading on any line: 160
  // characters without a heading stay 'chat', 161 become 'briefing', and so does a short text with
  // a line like "## Plan". "#### Plan" doesn't count.
  const isBriefing = isReport && !hasOwnStyle && (body.length > LONG_REPORT || /^#{1,3}\s/m.test(body))
  // The toggle below depends on `isOverflowing` instead, so it remains after expanding and the
  // text can be folded again.
  const isFolded = isOverflowing && !expandedInline
  return (
    <div>
      <div style={isFolded ? FOLDED_STYLE : undefined} className={isFolded ? 'overflow-clip' : undefined}>
        <div ref={measureRef} data-folds>
          <ChatMarkdown content={body} variant={isBriefing ? 'briefing' : 'chat'} />
        </div>
      </div>
      {isOverflowing && (
        <ExpandToggle expanded={expandedInline} onToggle={expandedInline ? collapse : expand} className="mt-2" />
      )}
    </div>
  )
}
