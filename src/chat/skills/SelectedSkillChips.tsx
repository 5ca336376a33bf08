/*
 * Renders one chip for each chosen skill and reports a removal through `onRemove`, without keeping
 * any state. An empty list renders nothing, so no empty margin remains.
 */
import { Sparkles, X } from 'lucide-react'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import type { SelectedSkill } from './useSelectedSkills'

interface SelectedSkillChipsProps {
  /**
   * Each slug may occur only once, because it is the React key.
   */
  skills: readonly SelectedSkill[]
  /**
   * If this is missing, the chips are read-only: a narrow spacer takes the place of the remove
   * button.
   */
  onRemove?: (slug: string) => void
}

/** Shows the chosen skills, which are sent with every message of this chat. */
export const SelectedSkillChips = ({ skills, onRemove }: SelectedSkillChipsProps) =>
  skills.length > 0 && (
    <ul aria-label="本轮使用的技能" className="mb-2 flex flex-wrap gap-2">
      {skills.map(({ slug, name }) => (
        <li
          key={slug}
          className="flex h-control-sm items-center gap-1.5 rounded-full border border-primary-line bg-primary-soft pr-1 pl-3 text-sm"
        >
          <Sparkles size={14} aria-hidden className="text-primary" />
          <span className="max-w-36 truncate">{name}</span>
          {onRemove ? (
            <button
              type="button"
              aria-label={`移除技能 ${name}`}
              onClick={() => onRemove(slug)}
              className={cn(TOUCH_AREA, 'grid size-7 place-items-center rounded-full hover:bg-fill')}
            >
              <X size={14} aria-hidden />
            </button>
          ) : (
            <span className="w-2" />
          )}
        </li>
      ))}
    </ul>
  )
