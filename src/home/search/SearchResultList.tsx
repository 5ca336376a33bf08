import { Pause, Play } from 'lucide-react'
import { useMessagePlayback } from '@/chat/cards/content/useMessagePlayback'
import { useVoicePlayback } from '@/chat/engine/playback/useVoicePlayback'
import { useToday } from '@/core/activity/useToday'
import { formatClockTime, formatDateKey, formatDateKeyLabel, formatDurationClock } from '@/core/text/dateTexts'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import type { SearchResult } from '@/services/SearchApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { ListGroup } from '@/ui/page/ListGroup'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { Highlighted } from './Highlighted'
import { SEARCH_KINDS } from './searchKinds'
import type { KindPage } from './useSearchAll'

/** The kinds whose titles are Markdown texts. The titles of all others are names and are shown unchanged. */
const TEXT_KINDS = ['diary', 'note', 'chat', 'group', 'call', 'digest']

interface SearchResultListProps {
  results: readonly SearchResult[]
  keyword: string
  pagination: Partial<Record<string, KindPage>>
  onOpen: (result: SearchResult) => void
  onLoadMore: (type: string) => void
}

/** The search results, grouped by kind. */
export function SearchResultList({ results, keyword, pagination, onOpen, onLoadMore }: SearchResultListProps) {
  const voices = useVoicePlayback()
  return SEARCH_KINDS.map(({ key, label }) => {
    const hits = results.filter(({ type }) => type === key)
    if (!hits.length) return null
    const { hasMore = false, loading = false } = pagination[key] ?? {}
    return (
      <section key={key}>
        <div className="flex min-h-6 items-center justify-between px-1 pb-2 text-xs text-muted-foreground tabular-nums">
          <h2>
            {label} {hits.length}
          </h2>
          {hasMore && (
            <Button
              variant="ghost"
              size="xs"
              className="-my-1 font-normal"
              aria-label={`加载更多${label}`}
              busy={loading}
              onClick={() => onLoadMore(key)}
            >
              加载更多
            </Button>
          )}
        </div>
        {key === 'photo' ? (
          <Photos hits={hits} onOpen={onOpen} />
        ) : (
          <ListGroup>
            {hits.map((hit) => (
              <Hit key={hit.id} hit={hit} keyword={keyword} voices={voices.listProps} onOpen={() => onOpen(hit)} />
            ))}
          </ListGroup>
        )}
      </section>
    )
  })
}

/** The date of a result, followed by the time if `date` contains one. */
function whenOf(date: string, today: string): string {
  const isBareDay = date.length <= 10 || date.includes('T00:00:00.000Z')
  const day = isBareDay ? date.slice(0, 10) : formatDateKey(date)
  if (isBareDay) return formatDateKeyLabel(day, today)
  return `${day === today ? '今天' : formatDateKeyLabel(day, today)} ${formatClockTime(date)}`
}

/** Shortens the beginning of a long text so that the keyword is visible: a phone only shows about forty characters. */
function fromNearHit(text: string, keyword: string): string {
  const at = text.toLowerCase().indexOf(keyword.trim().toLowerCase())
  // Removes half an emoji if the cut went through one.
  return at > 30 ? `…${text.slice(at - 12).replace(/^[\uDC00-\uDFFF]/, '')}` : text
}

interface HitProps {
  hit: SearchResult
  keyword: string
  voices: ReturnType<typeof useVoicePlayback>['listProps']
  onOpen: () => void
}

function Hit({ hit, keyword, voices, onOpen }: HitProps) {
  const { id, type, title, date, extra } = hit
  const { audioUrl, duration = 0, location } = extra ?? {}
  const { isPlaying, pausedTime, seekBar } = useMessagePlayback({ ...voices, message: { id } }, duration)
  /**
   * Whether the recording is playing or paused. If it is, dragging on the row seeks in the recording. Otherwise
   * dragging switches the category, as on every other row.
   */
  const isHeard = isPlaying || pausedTime > 0
  const today = useToday()
  const length = duration > 0 && formatDurationClock(duration)
  const heard = isHeard && length && `${formatDurationClock(seekBar.shownFraction * duration)} / ${length}`
  const spoken = audioUrl && ['语音', heard || length].filter(Boolean).join(' ')
  return (
    <div
      {...(isHeard && {
        [NO_PANEL_SWIPE_ATTR]: '',
        ref: seekBar.rowRef,
        onMouseDown: seekBar.onMouseDown,
        onClickCapture: seekBar.onClickCapture,
      })}
      className="relative flex items-center before:absolute before:top-0 before:right-0 before:left-4 before:h-px before:bg-border first:before:hidden"
    >
      {isHeard && (
        <span
          aria-hidden
          style={{ width: `${seekBar.shownFraction * 100}%` }}
          className={cn(
            'pointer-events-none absolute inset-y-0 left-0 bg-fill',
            !seekBar.isDragging && 'transition-[width] duration-fast',
          )}
        />
      )}
      {audioUrl && (
        <button
          type="button"
          aria-label={isPlaying ? '暂停' : '播放'}
          onClick={() => voices.onToggleVoicePlayback(id, audioUrl, { pausedTime })}
          onKeyDown={isHeard ? seekBar.onKeyDown : undefined}
          className="relative ml-4 grid size-9 shrink-0 place-items-center rounded-full bg-fill hover:bg-fill-hover"
        >
          {isPlaying ? <Pause size={16} aria-hidden /> : <Play size={16} aria-hidden />}
        </button>
      )}
      <button
        type="button"
        onClick={onOpen}
        className="relative min-w-0 flex-1 px-4 py-2.5 text-left -outline-offset-2 transition-colors hover:bg-fill"
      >
        <span
          className={cn('line-clamp-2 wrap-anywhere', ['diary', 'note'].includes(type) && 'font-serif leading-6.5')}
        >
          <Highlighted
            text={fromNearHit(TEXT_KINDS.includes(type) ? markdownToPlainText(title) : title, keyword)}
            keyword={keyword}
          />
        </span>
        <span className="mt-0.5 block truncate text-xs text-muted-foreground tabular-nums">
          {[spoken, whenOf(date, today), location].filter(Boolean).join(' · ')}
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
