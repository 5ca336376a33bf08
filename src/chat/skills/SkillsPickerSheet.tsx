/*
 * Lists the skills in two tabs, the user's own and the public ones, and reports each selection to
 * the parent. The parent owns the selection, the loading state and the saving; the sheet itself
 * only keeps the opened tab. While a change is being saved or the selection is being reset, clicks
 * on the rows and on the reset button are ignored.
 */
import { LoaderCircle, RotateCcw, Sparkles } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { SkillRow } from './SkillRow'
import type { SkillPickerItem } from './useSkillCatalogue'

interface SkillsPickerSheetProps {
  open: boolean
  onClose: () => void
  items: readonly SkillPickerItem[]
  /**
   * Covers both tabs. A chosen skill of the other tab stays chosen, although its row isn't
   * visible.
   */
  selectedSlugs: readonly string[]
  onToggle: (item: SkillPickerItem) => void
  title?: string
  description?: string
  loading?: boolean
  /**
   * Shown only if the opened tab is empty and nothing is loading. Rows that are already there stay
   * visible instead of the error.
   */
  error?: string
  onRetry?: () => void
  /** The skill whose change is being saved. The other skills can't be changed until then. */
  busySlug?: string
  /** The selection is shown, but can't be changed. */
  disabled?: boolean
  /**
   * Without this function, the header has no reset button.
   */
  onReset?: () => void
  resetting?: boolean
  footer?: ReactNode
}

type Source = SkillPickerItem['source']

/**
 * Shown for an empty tab when there is neither loading nor an error. The keys must match the
 * sources of the skills.
 */
const EMPTY = { user: '还没有我的技能，可到「我的技能」里创建', official: '暂无公共技能' }

/** The tab that the user has opened last. The sheet opens with it again. */
let lastSource: Source = 'user'

/** Sheet with all skills. The parent component decides what happens when a skill is selected. */
export function SkillsPickerSheet(props: SkillsPickerSheetProps) {
  const { open, onClose, items, selectedSlugs, onToggle, title = '选择技能', busySlug, disabled, resetting } = props
  const { description = '选择这次要使用的技能，AI 会优先按这些技能执行。', loading, error, onRetry, onReset } = props
  // The remembered tab is read only when the sheet is mounted. After that, this state decides.
  const [source, setSource] = useState(lastSource)
  const listed = items.filter((item) => item.source === source)
  // Compares with `undefined`, so any string given as `busySlug` locks all rows, even one that
  // matches no listed skill.
  const isLocked = busySlug !== undefined || resetting
  const countOf = (wanted: Source) => items.filter((item) => item.source === wanted).length
  // The count is left out at zero: three own skills give "我的 (3)", none give "我的".
  const tab = (value: Source, label: string) => ({
    value,
    label: countOf(value) ? `${label} (${countOf(value)})` : label,
  })

  return (
    <BottomSheet
      open={open}
      onClose={onClose}
      isCentredWhenWide
      className="tablet:h-[70dvh]"
      title={
        <span className="flex items-center gap-2">
          <Sparkles size={18} aria-hidden />
          {title}
        </span>
      }
      subtitle={description}
      footer={props.footer}
      headerActions={
        onReset && (
          <Button variant="ghost" size="sm" busy={resetting} disabled={disabled} onClick={() => isLocked || onReset()}>
            {!resetting && <RotateCcw size={14} aria-hidden />}
            恢复默认
          </Button>
        )
      }
    >
      <SegmentedControl
        ariaLabel="技能来源"
        options={[tab('user', '我的'), tab('official', '公共')]}
        value={source}
        onChange={(next) => {
          // Both assignments are needed: the module's variable outlives the sheet, while the state
          // renders the new tab now.
          lastSource = next
          setSource(next)
        }}
        className="mb-2"
      />
      {listed.map((item) => (
        <SkillRow
          key={item.slug}
          item={item}
          isChosen={selectedSlugs.includes(item.slug)}
          isBusy={item.slug === busySlug}
          isLocked={isLocked}
          disabled={disabled}
          onToggle={() => isLocked || onToggle(item)}
        />
      ))}
      {!listed.length && (
        <div className="grid min-h-40 place-content-center justify-items-center gap-3 text-center text-sm text-balance text-muted-foreground">
          {loading ? (
            <p role="status" className="flex items-center gap-2">
              <LoaderCircle size={16} className="animate-spin" aria-hidden />
              正在加载技能…
            </p>
          ) : (
            <p>{error ?? EMPTY[source]}</p>
          )}
          {!loading && error && onRetry && (
            <Button variant="secondary" size="sm" onClick={onRetry}>
              <RotateCcw size={14} aria-hidden />
              重试
            </Button>
          )}
        </div>
      )}
    </BottomSheet>
  )
}
