import { cn } from '@/ui/cn'
import type { CardCategory } from './cardCategories'
import { categoryElementId, useActiveCategory } from './useActiveCategory'

export function CategoryShortcuts({ categories }: { categories: readonly CardCategory[] }) {
  const [active, choose] = useActiveCategory(categories)
  const show = (id: string) => {
    choose(id)
    const section = document.getElementById(categoryElementId(id))
    if (section) scrollTo(section)
  }
  return (
    <nav
      aria-label="卡片分类快捷导航"
      className="sticky top-0 z-sticky -mx-gutter flex scrollbar-none gap-2 overflow-x-auto bg-background px-gutter py-2.5"
    >
      {categories.map(({ id, title, icon: Icon, specimens }) => (
        <button
          key={id}
          type="button"
          aria-current={id === active || undefined}
          className={cn(
            'flex min-h-control-sm shrink-0 items-center gap-1.5 rounded-full px-3 text-sm',
            id === active ? 'bg-action text-action-foreground' : 'bg-fill hover:bg-fill-hover',
          )}
          onClick={() => show(id)}
        >
          <Icon size={16} />
          {title}
          <span className="text-2xs tabular-nums">{specimens.length}</span>
        </button>
      ))}
    </nav>
  )
}

/**
 * Scrolls to a section. Cards that are loaded meanwhile may push the section down, so the page scrolls to it again at
 * the end.
 */
function scrollTo(section: HTMLElement): void {
  section.scrollIntoView({ behavior: 'smooth', block: 'start' })
  const way = new AbortController()
  const until = { capture: true, signal: way.signal }
  const arrive = () => {
    way.abort()
    section.scrollIntoView({ block: 'start' })
  }
  window.addEventListener('scrollend', arrive, until)
  // If the user scrolls, the position is no longer corrected.
  for (const takeover of ['pointerdown', 'wheel', 'keydown'])
    window.addEventListener(takeover, () => way.abort(), until)
}
