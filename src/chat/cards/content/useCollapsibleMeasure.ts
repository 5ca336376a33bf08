import { useLayoutEffect, useRef, useState } from 'react'
import { FOLD_ABOVE } from '@/ui/page/foldedText'

interface CollapsibleOptions {
  /** The content is measured again when this value changes. */
  measureKey: string
  enabled?: boolean
  initialExpanded?: boolean
}

/** Measures whether a text is so tall that it is folded, and remembers whether the user has expanded it. */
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
      // On a hidden page the text has no height, so the last measurement stays valid.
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
