import { ChevronLeft, ChevronRight } from 'lucide-react'
import { Button } from '@/ui/form/Button'

interface RecordPagerProps {
  ariaLabel?: string
  page: number
  /** Text shown after the page number. */
  total?: string
  next?: string | null
  onPrevious: () => void
  onNext: (cursor: string) => void
}

/** Buttons for the previous and next page. Hidden if everything fits on one page. */
export function RecordPager(props: RecordPagerProps) {
  const { ariaLabel = '记录分页', page, total, next, onPrevious, onNext } = props
  if (page === 1 && !next) return null
  return (
    <nav aria-label={ariaLabel} className="flex items-center justify-between gap-2 text-xs text-muted-foreground">
      <Button variant="ghost" size="sm" disabled={page === 1} onClick={onPrevious}>
        <ChevronLeft size={16} aria-hidden />
        上一页
      </Button>
      <span className="tabular-nums">
        第 {page} 页{total && ` · ${total}`}
      </span>
      <Button variant="ghost" size="sm" disabled={!next} onClick={() => next && onNext(next)}>
        下一页
        <ChevronRight size={16} aria-hidden />
      </Button>
    </nav>
  )
}
