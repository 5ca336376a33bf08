import { useEffect, useRef, useState } from 'react'
import type { CardCategory } from './cardCategories'

export const categoryElementId = (id: string): string => `card-category-${id}`

/**
 * How long a chosen category stays active while the page scrolls to it. The last section is too short to reach the top,
 * so scrolling alone would never make it active.
 */
const SCROLL_MS = 1_000

/** The category that the user is reading: the first section that overlaps a band in the upper half of the window. */
export function useActiveCategory(categories: readonly CardCategory[]) {
  const [active, setActive] = useState(categories[0]?.id)
  const chosenAt = useRef(-Infinity)
  useEffect(() => {
    // The observer only reports sections that enter or leave the band. This set contains all sections inside it.
    const inBand = new Set<string>()
    const observer = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries)
          if (isIntersecting) inBand.add(target.id)
          else inBand.delete(target.id)
        const upper = categories.find(({ id }) => inBand.has(categoryElementId(id)))
        if (upper && performance.now() - chosenAt.current > SCROLL_MS) setActive(upper.id)
      },
      { rootMargin: '-20% 0px -60% 0px', threshold: [0, 0.1] },
    )
    for (const { id } of categories) {
      const section = document.getElementById(categoryElementId(id))
      if (section) observer.observe(section)
    }
    return () => observer.disconnect()
  }, [categories])
  const choose = (id: string) => {
    chosenAt.current = performance.now()
    setActive(id)
  }
  return [active, choose] as const
}
