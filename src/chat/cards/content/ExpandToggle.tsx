/*
 * Draws a small button that shows or hides more of a text; the parent owns the `expanded` state
 * and changes it in `onToggle`.
 */
import { ChevronDown, ChevronUp } from 'lucide-react'
import { Button } from '@/ui/form/Button'

interface ExpandToggleProps {
  expanded: boolean
  onToggle: () => void
  expandLabel?: string
  collapseLabel?: string
  className?: string
}

export function ExpandToggle({
  expanded,
  onToggle,
  expandLabel = '查看更多',
  collapseLabel = '收起',
  className,
}: ExpandToggleProps) {
  const Chevron = expanded ? ChevronUp : ChevronDown
  return (
    <Button
      variant="secondary"
      size="xs"
      aria-expanded={expanded}
      className={className}
      onClick={(event) => {
        // Without this, the click would also reach the click handlers of elements around the
        // button.
        event.stopPropagation()
        onToggle()
      }}
    >
      <Chevron size={14} aria-hidden />
      {expanded ? collapseLabel : expandLabel}
    </Button>
  )
}
