import { useEffect, useState } from 'react'
import type { CardCategory } from './cardCategories'

export const categoryElementId = (id: string): string => `card-category-${id}`

/** Follows what is being read: the upper one of the sections that cross a band in the upper half of the window. */
export function useActiveCategory(categories: readonly CardCategory[]) {
  const [active, setActive] = useState(categories[0]?.id)
  useEffect(() => {
    const observer = new IntersectionObserver(
      (entries) => {
        const [upper] = entries
          .filter(({ isIntersecting }) => isIntersecting)
          .sort((a, b) => a.boundingClientRect.top - b.boundingClientRect.top)
        const reached = categories.find(({ id }) => categoryElementId(id) === upper?.target.id)
        if (reached) setActive(reached.id)
      },
      { rootMargin: '-20% 0px -60% 0px', threshold: [0, 0.1] },
    )
    for (const { id } of categories) {
      const section = document.getElementById(categoryElementId(id))
      if (section) observer.observe(section)
    }
    return () => observer.disconnect()
  }, [categories])
  return [active, setActive] as const
}
