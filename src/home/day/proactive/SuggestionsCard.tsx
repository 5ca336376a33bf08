import { Lightbulb } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { CardButton } from '@/chat/cards/CardParts'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useMarkSeenOnView } from '@/home/notices/useMarkSeenOnView'
import { suggestionNotificationKey } from '@/services/notices/unreadNotifications'
import { TrackingApi, type TrackingSuggestion } from '@/services/TrackingApi'
import { DayCard } from '../DayCard'

const SHOWN = 3

interface SuggestionsCardProps {
  suggestions: readonly TrackingSuggestion[]
  onChanged: () => void
  /** The link of the 「全部」 button. Without a link there is no button. */
  allHref?: string
}

/** Timed tasks that the assistant suggests. The user confirms or dismisses them. */
export function SuggestionsCard({ suggestions, onChanged, allHref }: SuggestionsCardProps) {
  // The server may still list a suggestion for a moment after the user has answered it, so it is hidden here.
  const [handled, setHandled] = useState<readonly string[]>([])
  const shown = suggestions.filter(({ id }) => !handled.includes(id)).slice(0, SHOWN)
  if (!shown.length) return null
  return (
    <SeenCard ids={suggestions.map(({ id }) => id)} count={shown.length} allHref={allHref}>
      {shown.map((each) => (
        <Suggestion
          key={each.id}
          {...each}
          onFailed={onChanged}
          onHandled={() => {
            setHandled((known) => [...known, each.id])
            onChanged()
          }}
        />
      ))}
    </SeenCard>
  )
}

interface SeenCardProps {
  ids: readonly string[]
  count: number
  allHref?: string
  children: ReactNode
}

/** When the card is seen, all suggestions are marked as seen, including those for which it has no room yet. */
function SeenCard({ ids, children, ...card }: SeenCardProps) {
  const seenRef = useMarkSeenOnView(ids.map(suggestionNotificationKey))
  return (
    <DayCard ref={seenRef} icon={Lightbulb} title="待确认建议" {...card}>
      <div className="grid gap-3">{children}</div>
    </DayCard>
  )
}

type Answer = 'confirm' | 'dismiss'

interface SuggestionProps extends TrackingSuggestion {
  onHandled: () => void
  onFailed: () => void
}

function Suggestion({ id, reason, suggestion, onHandled, onFailed }: SuggestionProps) {
  const [answer, setAnswer] = useState<Answer>()
  const send = async (next: Answer) => {
    setAnswer(next)
    try {
      if (next === 'confirm') {
        // Called if the response is lost. If the server no longer lists the suggestion, it has created the task.
        const findTask = async () => {
          const isOpen = (await TrackingApi.listSuggestions()).some((each) => each.id === id)
          return isOpen ? undefined : { title: suggestion?.title || reason, scheduleText: undefined }
        }
        const { title, scheduleText } = await TrackingApi.confirmSuggestion(id, findTask)
        toast.success(`已加入定时任务：${title}`, { description: scheduleText })
      } else {
        await TrackingApi.dismissSuggestion(id)
        toast.success('已忽略，不再提示')
      }
      onHandled()
    } catch (failure) {
      const isConfirming = next === 'confirm'
      appLogger.error(`[Suggestions] ${isConfirming ? '确认' : '忽略'}失败`, { error: failureText(failure) })
      toast.error(outcomeText(failure, isConfirming ? '确认失败，请稍后重试' : '操作失败，请稍后重试'))
      setAnswer(undefined)
      // Loads the suggestions again: the answer may have been saved although the response was lost, or the user may
      // have answered on another device.
      onFailed()
    }
  }
  return (
    <section className="flex items-center gap-3 not-first:border-t not-first:border-border not-first:pt-3">
      <div className="min-w-0 grow">
        <h3>{suggestion?.title || reason}</h3>
        {suggestion && (
          <p className="text-xs text-muted-foreground tabular-nums">
            {suggestion.title && reason && <span className="block">{reason}</span>}
            建议：
            {suggestion.scheduleText ?? `${suggestion.frequency === 'once' ? '一次性' : '每天'} ${suggestion.time}`}
          </p>
        )}
      </div>
      <CardButton
        variant="ghost"
        disabled={!!answer}
        onClick={() => void send('dismiss')}
        className="-mr-2 font-normal"
      >
        忽略
      </CardButton>
      <CardButton busy={!!answer} onClick={() => void send('confirm')}>
        确认
      </CardButton>
    </section>
  )
}
