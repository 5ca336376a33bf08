import { Pause, Play } from 'lucide-react'
import { useVoicePlayback } from '@/chat/engine/playback/useVoicePlayback'
import { formatDateKeyLabel, formatDurationClock, formatTodayOrDateTime } from '@/core/text/dateTexts'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import type { SearchResult } from '@/services/SearchApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { ListGroup } from '@/ui/page/ListGroup'
import { Highlighted } from './Highlighted'
import { SEARCH_KINDS } from './searchKinds'
import type { KindPage } from './useSearchAll'

interface SearchResultListProps {
  results: readonly SearchResult[]
  keyword: string
  pagination: Partial<Record<string, KindPage>>
  onOpen: (result: SearchResult) => void
  onLoadMore: (type: string) => void
}

/** The hits by their kind. */
export function SearchResultList({ results, keyword, pagination, onOpen, onLoadMore }: SearchResultListProps) {
  const voices = useVoicePlayback()
  return SEARCH_KINDS.map(({ key, label }) => {
    const hits = results.filter(({ type }) => type === key)
    if (!hits.length) return null
    const { hasMore = false, loading = false } = pagination[key] ?? {}
    const heading = (
      <span className="flex min-h-6 items-center justify-between tabular-nums">
        {label} {hits.length}
        {hasMore && (
          <Button
            variant="ghost"
            size="xs"
            className="-my-1 font-normal"
            busy={loading}
            onClick={() => onLoadMore(key)}
          >
            加载更多
          </Button>
        )}
      </span>
    )
    if (key === 'photo')
      return (
        <section key={key}>
          <h2 className="px-1 pb-2 text-xs text-muted-foreground">{heading}</h2>
          <Photos hits={hits} onOpen={onOpen} />
        </section>
      )
    return (
      <ListGroup key={key} heading={heading}>
        {hits.map((hit) => (
          <Hit
            key={hit.id}
            hit={hit}
            keyword={keyword}
            isPlaying={voices.snapshot.messageId === hit.id}
            onPlay={() => voices.togglePlayback(hit.id, hit.extra?.audioUrl)}
            onOpen={() => onOpen(hit)}
          />
        ))}
      </ListGroup>
    )
  })
}

/** Days without a clock time have ten characters. */
const whenOf = (date: string): string =>
  date.length > 10 && !date.includes('T00:00:00.000Z')
    ? formatTodayOrDateTime(date)
    : formatDateKeyLabel(date.slice(0, 10))

interface HitProps {
  hit: SearchResult
  keyword: string
  isPlaying: boolean
  onPlay: () => void
  onOpen: () => void
}

function Hit({ hit, keyword, isPlaying, onPlay, onOpen }: HitProps) {
  const { type, title, date, extra } = hit
  const { audioUrl, duration, location } = extra ?? {}
  const spoken = audioUrl && (duration ? `语音 ${formatDurationClock(duration)}` : '语音')
  return (
    <div className="relative flex items-center before:absolute before:top-0 before:right-0 before:left-4 before:h-px before:bg-border first:before:hidden">
      {audioUrl && (
        <button
          type="button"
          aria-label={isPlaying ? '暂停' : '播放'}
          onClick={onPlay}
          className="ml-4 grid size-9 shrink-0 place-items-center rounded-full bg-fill hover:bg-fill-hover"
        >
          {isPlaying ? <Pause size={16} aria-hidden /> : <Play size={16} aria-hidden />}
        </button>
      )}
      <button
        type="button"
        onClick={onOpen}
        className="min-w-0 flex-1 px-4 py-2.5 text-left -outline-offset-2 transition-colors hover:bg-fill"
      >
        <span
          className={cn('line-clamp-2 wrap-anywhere', ['diary', 'note'].includes(type) && 'font-serif leading-6.5')}
        >
          <Highlighted text={markdownToPlainText(title)} keyword={keyword} />
        </span>
        <span className="mt-0.5 block truncate text-xs text-muted-foreground tabular-nums">
          {[spoken, whenOf(date), location].filter(Boolean).join(' · ')}
        </span>
      </button>
    </div>
  )
}

const Photos = ({ hits, onOpen }: { hits: readonly SearchResult[]; onOpen: (hit: SearchResult) => void }) => (
  <div className="grid grid-cols-4 gap-1.5 tablet:grid-cols-6">
    {hits.map((hit) => (
      <button
        key={hit.id}
        type="button"
        aria-label={`照片 ${hit.title}`}
        onClick={() => onOpen(hit)}
        className="aspect-square overflow-hidden rounded-inner bg-fill"
      >
        <OfflineAwareImage
          src={hit.extra?.thumbnailUrl ?? hit.extra?.imageUrl ?? ''}
          alt=""
          loading="lazy"
          placeholderSize="thumb"
          className="size-full object-cover"
        />
      </button>
    ))}
  </div>
)
