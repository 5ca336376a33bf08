import { useToday } from '@/core/activity/useToday'
import { formatTodayOrDateTime } from '@/core/text/dateTexts'

/** The project of a conversation, and when it was last active. If space is short, the name is cut and not the time. */
export function ProjectAndTime({ name, at }: { name?: string; at: string }) {
  const today = useToday()
  return (
    <span className="flex text-xs text-muted-foreground tabular-nums">
      {name && <span className="truncate">{name}</span>}
      {at && (
        <span className="shrink-0 whitespace-pre">
          {name && ' · '}
          <time dateTime={at}>{formatTodayOrDateTime(at, today)}</time>
        </span>
      )}
    </span>
  )
}
