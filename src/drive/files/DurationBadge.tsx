import { formatDurationClock } from '@/core/text/dateTexts'

/** How long a video is, in the corner of its tile; nothing while that is unknown. */
export const DurationBadge = ({ seconds }: { seconds?: number }) =>
  !!seconds && (
    <span className="absolute right-1 bottom-1 rounded-sm bg-black/55 px-1 text-2xs text-white tabular-nums">
      {formatDurationClock(seconds)}
    </span>
  )
