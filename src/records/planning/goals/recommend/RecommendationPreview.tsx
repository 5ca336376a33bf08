import { Check, Clock } from 'lucide-react'
import type { TodoRecommendation } from '@/services/AiApi'
import { Button } from '@/ui/form/Button'
import { Checkbox } from '@/ui/form/Checkbox'

interface RecommendationPreviewProps {
  recommendations: readonly TodoRecommendation[]
  selectedRecs: ReadonlySet<number>
  isCreatingRecs: boolean
  onToggleSelection: (index: number) => void
  onClear: () => void
  onConfirm: () => void
}

/** The recommended todos. Only the ticked ones are created. */
export function RecommendationPreview(props: RecommendationPreviewProps) {
  const { recommendations, selectedRecs, isCreatingRecs } = props
  return (
    <section aria-label="推荐的待办" className="mt-2 rounded-card bg-fill px-4 py-3 text-sm">
      <div className="flex items-center justify-between gap-3">
        <h4 className="font-semibold">管家推荐了 {recommendations.length} 个待办</h4>
        <Button variant="ghost" size="xs" className="-mr-2.5" onClick={props.onClear}>
          取消
        </Button>
      </div>
      {recommendations.map(({ title, estimatedSeconds }, index) => (
        <label key={index} className="flex min-h-touch cursor-pointer items-center gap-3 pointer-fine:min-h-9">
          <Checkbox checked={selectedRecs.has(index)} onCheckedChange={() => props.onToggleSelection(index)} />
          <span className="min-w-0 grow truncate">{title}</span>
          {!!estimatedSeconds && estimatedSeconds > 0 && (
            <span className="flex shrink-0 items-center gap-1 text-xs text-muted-foreground tabular-nums">
              <Clock size={14} aria-hidden />
              {Math.round(estimatedSeconds / 60)}分钟
            </span>
          )}
        </label>
      ))}
      <Button
        variant="secondary"
        busy={isCreatingRecs}
        disabled={!selectedRecs.size}
        onClick={props.onConfirm}
        className="mt-2 w-full"
      >
        {!isCreatingRecs && <Check size={16} aria-hidden />}
        确认创建（{selectedRecs.size}）
      </Button>
    </section>
  )
}
