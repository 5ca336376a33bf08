/*
 * Draws one skill as a toggle button with a mark, name, tags and optional texts. It keeps no
 * state: the parent passes the selection in and changes it in `onToggle`.
 */
import { Check, LoaderCircle } from 'lucide-react'
import { cn } from '@/ui/cn'
import type { SkillPickerItem } from './useSkillCatalogue'

interface SkillRowProps {
  /**
   * Only `enabled: false` adds the tag for a stopped skill; a missing value doesn't. The tag alone
   * doesn't prevent a selection.
   */
  item: SkillPickerItem
  isChosen: boolean
  /**
   * The spinner replaces the check mark, even if the skill is chosen.
   */
  isBusy?: boolean
  /**
   * Sets only `aria-disabled`, so the button keeps the focus and still calls `onToggle`. The
   * parent has to ignore that click.
   */
  isLocked?: boolean
  /**
   * Disables the button itself, so a click doesn't reach `onToggle`.
   */
  disabled?: boolean
  onToggle: () => void
  /** Label of skills that are available to all users. */
  officialLabel?: string
  /** Why the skill is recommended. */
  reason?: string
  emoji?: string
}

/** A row with one skill that can be selected. */
export const SkillRow = ({
  item,
  isChosen,
  isBusy,
  isLocked,
  disabled,
  onToggle,
  officialLabel = '公共',
  reason,
  emoji,
}: SkillRowProps) => (
  <button
    type="button"
    aria-pressed={isChosen}
    aria-disabled={isLocked || undefined}
    aria-busy={isBusy || undefined}
    disabled={disabled}
    onClick={onToggle}
    className="ui-control -mx-2 flex min-h-row w-[calc(100%+1rem)] items-start gap-3 rounded-control px-2 py-2.5 text-left hover:bg-fill"
  >
    <span
      className={cn(
        'mt-0.5 grid size-5 shrink-0 place-items-center rounded-full border border-input',
        isChosen && !isBusy && 'border-primary bg-primary text-primary-foreground',
      )}
    >
      {isBusy ? (
        <LoaderCircle size={14} className="animate-spin" aria-hidden />
      ) : (
        isChosen && <Check size={13} strokeWidth={3} aria-hidden />
      )}
    </span>
    <span className="min-w-0 flex-1">
      <span className="flex items-center gap-2">
        {emoji && <span aria-hidden>{emoji}</span>}
        <span className="max-w-64 truncate">{item.name}</span>
        <SkillTag>{item.source === 'official' ? officialLabel : '我的'}</SkillTag>
        {item.enabled === false && <SkillTag>已停用</SkillTag>}
      </span>
      {item.description && (
        <span className="mt-0.5 line-clamp-2 text-xs text-muted-foreground">{item.description}</span>
      )}
      {reason && <span className="mt-0.5 block text-xs text-primary">{reason}</span>}
    </span>
  </button>
)

const SkillTag = ({ children }: { children: string }) => (
  <span className="shrink-0 rounded-full bg-fill px-2 text-2xs text-muted-foreground">{children}</span>
)
