/*
 * Shows a page's ready-made prompts as rows in a bottom sheet and reports the chosen one through
 * `onPick`; it writes nothing into a composer itself. The inner component is mounted only while
 * `open` is true, so its one piece of state, which of the two views is shown, starts afresh at
 * each opening. The second view recommends skills and can be reached only if both
 * `recommendContext` and `onPickSkills` are given.
 */
import { ChevronRight } from 'lucide-react'
import { Suspense, useState, type ReactNode } from 'react'
import type { RankedSkill, SkillRecommendContext } from '@/chat/skills/rankSkills'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'

/** An idea with a ready-made prompt. */
export interface InspirationItem {
  id: string
  emoji: string
  title: string
  subtitle: string
  /** The text that is written into the composer. */
  prompt: string
  /** Tells the assistant what the message is about, if the prompt needs it. */
  scene?: string
}

interface InspirationSheetProps {
  open: boolean
  onClose: () => void
  items: readonly InspirationItem[]
  /**
   * Also receives the web search idea that the skill panel builds, so the item isn't necessarily
   * one of `items`.
   */
  onPick: (item: InspirationItem) => void
  /** If set, skills are recommended too, based on the user's text and the page. */
  recommendContext?: SkillRecommendContext
  onPickSkills?: (skills: readonly RankedSkill[]) => void
  layerClassName?: string
}

/**
 * Created once at module level, because a lazy component made during a render would be a new type
 * each time, and the panel would remount and lose its ticks.
 */
const SkillRecommendPanel = lazyWithFallback(async () => (await import('./SkillRecommendPanel')).SkillRecommendPanel)

/** A sheet with ready-made prompts. It always opens at the list, not at the recommended skills. */
export const InspirationSheet = ({ open, ...props }: InspirationSheetProps) => open && <OpenSheet {...props} />

function OpenSheet(props: Omit<InspirationSheetProps, 'open'>) {
  const { onClose, items, onPick, recommendContext, onPickSkills, layerClassName } = props
  const [showsSkills, setShowsSkills] = useState(false)
  return (
    <BottomSheet
      open
      onClose={onClose}
      title={showsSkills ? '为我推荐技能' : '灵感'}
      ariaLabel="灵感"
      className="max-h-[88dvh]"
      contentClassName="px-2 pt-1"
      layerClassName={layerClassName}
    >
      {showsSkills && recommendContext && onPickSkills ? (
        <Suspense>
          <SkillRecommendPanel
            context={recommendContext}
            onPick={onPick}
            onPickSkills={(skills) => {
              // Picking skills closes the sheet here. `onPick` has no such step, so whether an
              // idea closes the sheet is up to the caller.
              onPickSkills(skills)
              onClose()
            }}
            onBack={() => setShowsSkills(false)}
          />
        </Suspense>
      ) : (
        <>
          {recommendContext && onPickSkills && (
            <div className="mb-1 rounded-control bg-primary-soft">
              <IdeaRow
                emoji="🧩"
                title="为我推荐技能"
                subtitle="按你正在做的事，从官方和我的技能里挑；都不合适就去网上找"
                onClick={() => setShowsSkills(true)}
              />
            </div>
          )}
          {items.map((item) => (
            <IdeaRow key={item.id} {...item} onClick={() => onPick(item)} />
          ))}
        </>
      )}
    </BottomSheet>
  )
}

interface IdeaRowProps {
  emoji: ReactNode
  title: string
  subtitle: string
  onClick: () => void
}

/**
 * Ideas are spread into this row whole, but only these four props are read; `prompt` and `scene`
 * have no effect here.
 */
const IdeaRow = ({ emoji, title, subtitle, onClick }: IdeaRowProps) => (
  <button
    type="button"
    onClick={onClick}
    className="flex min-h-row w-full items-center gap-3 rounded-inner px-2 py-2.5 text-left hover:bg-fill"
  >
    <span aria-hidden className="w-7 shrink-0 text-center text-xl">
      {emoji}
    </span>
    <span className="min-w-0 flex-1">
      <span className="block truncate text-base">{title}</span>
      <span className="line-clamp-2 block text-xs text-muted-foreground">{subtitle}</span>
    </span>
    <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
  </button>
)
