import { useEffect, useRef } from 'react'
import { cn } from '@/ui/cn'
import { gentleScroll } from '@/ui/layout/reducedMotion'
import { formatMediaClock } from './videoTexts'

interface MomentListProps {
  moments: readonly { seconds: number; text: string }[]
  /** The index of the current moment, or -1 if there is none. */
  current: number
  /** Keeps the current moment in the middle of the list while the video plays. */
  follows?: boolean
  onSelect: (seconds: number) => void
}

/** A list of moments in a video with a text for each. A tap plays from there. */
export function MomentList({ moments, current, follows = false, onSelect }: MomentListProps) {
  const list = useRef<HTMLUListElement>(null)
  useEffect(() => {
    if (follows && current >= 0)
      list.current?.children[current]?.scrollIntoView({ block: 'center', behavior: gentleScroll() })
  }, [follows, current])
  return (
    <ul ref={list} className="-mx-3">
      {moments.map(({ seconds, text }, index) => (
        <li key={`${index} ${seconds}`}>
          <button
            type="button"
            aria-current={index === current || undefined}
            onClick={() => onSelect(seconds)}
            className={cn(
              'flex min-h-touch w-full items-center gap-3 rounded-inner px-3 py-2 text-left hover:bg-fill',
              index === current && 'bg-primary-soft font-semibold',
            )}
          >
            <span
              className={cn(
                'min-w-10.5 shrink-0 tabular-nums',
                index === current ? 'text-primary' : 'text-muted-foreground',
              )}
            >
              {formatMediaClock(seconds)}
            </span>
            {text}
          </button>
        </li>
      ))}
    </ul>
  )
}
