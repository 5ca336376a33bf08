import { useLayoutEffect, useRef, useState, type CSSProperties } from 'react'

/** Height of a folded text. */
export const COLLAPSED_BUBBLE_MAX_HEIGHT = 320
/** A fold that would hide a line or less is not worth its button. */
const FOLD_ABOVE = 328

const FADE = 'linear-gradient(to bottom, #000 calc(100% - 40px), transparent)'
export const COLLAPSED_BUBBLE_STYLE: CSSProperties = {
  maxHeight: COLLAPSED_BUBBLE_MAX_HEIGHT,
  maskImage: FADE,
  WebkitMaskImage: FADE,
}

/** The button below a folded text, with its distance. */
const TOGGLE_REM = 2.25

/**
 * How much lower an element will be when the page opens anew. By then every long text in it is folded, also one that
 * was read while it grew. Texts that fold are marked with `data-folds`.
 */
export function heightLostByFolding(element: HTMLElement): number {
  const toggle = TOGGLE_REM * parseFloat(getComputedStyle(document.documentElement).fontSize)
  let lost = 0
  for (const text of element.querySelectorAll<HTMLElement>('[data-folds]')) {
    const { height } = text.getBoundingClientRect()
    if (height <= FOLD_ABOVE) continue
    const hasToggle = text.parentElement!.nextElementSibling !== null
    const isFolded = hasToggle && text.parentElement!.offsetHeight < height - 1
    if (!isFolded) lost += height - COLLAPSED_BUBBLE_MAX_HEIGHT - (hasToggle ? 0 : toggle)
  }
  return lost
}

interface CollapsibleOptions {
  /** Changes with the content. */
  measureKey: string
  enabled?: boolean
  initialExpanded?: boolean
}

/** Whether a content is too tall to stand whole, and whether the user has opened it. */
export function useCollapsibleMeasure({ measureKey, enabled = true, initialExpanded = false }: CollapsibleOptions) {
  const measureRef = useRef<HTMLDivElement>(null)
  const measuredKey = useRef(measureKey)
  const [tallKey, setTallKey] = useState<string>()
  const [expandedInline, setExpandedInline] = useState(initialExpanded)

  useLayoutEffect(() => {
    const element = measureRef.current
    if (!enabled || !element) return
    const measure = () => {
      const { height } = element.getBoundingClientRect()
      // Hidden pages have no height; what was measured before still holds.
      if (height <= 0) return
      const isTall = height > FOLD_ABOVE
      setTallKey(isTall ? measureKey : undefined)
      if (measuredKey.current === measureKey) return
      measuredKey.current = measureKey
      if (!isTall) setExpandedInline(false)
    }
    measure()
    if (typeof ResizeObserver === 'undefined') return
    const sizes = new ResizeObserver(measure)
    sizes.observe(element)
    return () => sizes.disconnect()
  }, [measureKey, enabled])

  return {
    measureRef,
    isOverflowing: enabled && tallKey === measureKey,
    expandedInline,
    expand: () => setExpandedInline(true),
    collapse: () => setExpandedInline(false),
  }
}
