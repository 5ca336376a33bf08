import { cn } from '@/ui/cn'
import { FIRST_ICON, QUICK_FUNCTION_ICONS } from './quickFunctionIcons'

/** The icon of a quick message. If this release doesn't know the icon, "sparkles" is shown. */
export function QuickFunctionMark({ icon, className }: { icon?: string; className?: string }) {
  const { icon: Icon } = QUICK_FUNCTION_ICONS[icon ?? ''] ?? QUICK_FUNCTION_ICONS[FIRST_ICON]!
  return (
    <span
      className={cn('grid size-9 shrink-0 place-items-center rounded-inner bg-fill text-muted-foreground', className)}
    >
      <Icon size={18} aria-hidden />
    </span>
  )
}
