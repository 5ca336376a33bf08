import { formatDurationClock } from '@/core/text/dateTexts'

/** Duration of a video in the corner of its tile. Hidden while it is unknown. */
export const DurationBadge = ({ seconds }: { seconds?: number }) =>
  !!seconds && (
    <span className="absolute right-1 bottom-1 rounded-sm bg-black/55 px-1 text-2xs text-white tabular-nums">
      {formatDurationClock(seconds)}
    </span>
  )
