import { useEffect, useRef, useState } from 'react'
import type { CardCategory } from './cardCategories'

export const categoryElementId = (id: string): string => `card-category-${id}`

/** What was chosen stays so on the way there; the last section is too short to come to the top. */
const SCROLL_MS = 1_000

/** Follows what is being read: the upper one of the sections that cross a band in the upper half of the window. */
export function useActiveCategory(categories: readonly CardCategory[]) {
  const [active, setActive] = useState(categories[0]?.id)
  const chosenAt = useRef(-Infinity)
  useEffect(() => {
    // The observer tells only what has changed, and a section that leaves gives way to one that came before.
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
