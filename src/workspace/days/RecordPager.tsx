import { ChevronLeft, ChevronRight } from 'lucide-react'
import { Button } from '@/ui/form/Button'

interface RecordPagerProps {
  page: number
  loading: boolean
  next?: string | null
  onPrevious: () => void
  onNext: (cursor: string) => void
}

/** Absent where everything fits on one page. */
export function RecordPager({ page, loading, next, onPrevious, onNext }: RecordPagerProps) {
  if (page === 1 && !next) return null
  return (
    <nav aria-label="记录分页" className="flex items-center justify-between gap-2 pt-2 text-xs text-muted-foreground">
      <Button variant="ghost" size="sm" disabled={page <= 1 || loading} onClick={onPrevious}>
        <ChevronLeft size={16} aria-hidden />
        上一页
      </Button>
      <span className="tabular-nums">第 {page} 页</span>
      <Button variant="ghost" size="sm" disabled={!next || loading} onClick={() => next && onNext(next)}>
        下一页
        <ChevronRight size={16} aria-hidden />
      </Button>
    </nav>
  )
}
