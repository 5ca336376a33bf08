import { useEffect, useEffectEvent, useRef, type RefObject } from 'react'

interface ListKeyboardNavigation {
  /** The rows' ids in the order shown. Each row carries its own in "data-list-row-id". */
  items: readonly string[]
  activeId: string | null
  onActiveChange: (id: string) => void
  onOpen?: (id: string) => void
  enabled?: boolean
}

const EDITABLE = 'input, textarea, select, [contenteditable="true"], [contenteditable=""]'
const OVERLAY =
  '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"], [aria-modal="true"], [data-radix-popper-content-wrapper]'
const PRESSABLE = 'button, a, [role="button"], [role="link"]'

/** Whether the focus is in the detail pane, and the list is outside of it. The keys then aren't meant for the list. */
function isFocusInDetailPane(focused: Element | null, list: Element | null): boolean {
  const pane = focused?.closest('[data-detail-pane]')
  return Boolean(pane && !pane.contains(list))
}

/** The index to which a key moves; undefined for keys that don't move. */
function indexAfterKey(key: string, index: number, count: number): number | undefined {
  switch (key) {
    case 'ArrowDown':
    case 'j':
    case 'J':
      return Math.min(index + 1, count - 1)
    case 'ArrowUp':
    case 'k':
    case 'K':
      return index < 0 ? count - 1 : Math.max(index - 1, 0)
    case 'Home':
      return 0
    case 'End':
      return count - 1
    default:
      return undefined
  }
}

/** Moves through a list by arrow keys or j and k, and opens a row by Enter or the space bar. */
export function useListKeyboardNavigation<Container extends HTMLElement = HTMLDivElement>(
  options: ListKeyboardNavigation,
): { containerRef: RefObject<Container | null>; activeIndex: number } {
  const { items, activeId, onActiveChange, onOpen, enabled = false } = options
  const containerRef = useRef<Container>(null)
  const activeIndex = activeId === null ? -1 : items.indexOf(activeId)

  const follow = useEffectEvent((event: KeyboardEvent) => {
    const focused = document.activeElement
    const isElsewhere =
      event.defaultPrevented ||
      event.isComposing ||
      event.metaKey ||
      event.ctrlKey ||
      event.altKey ||
      focused?.closest(EDITABLE) ||
      focused?.closest(OVERLAY) ||
      isFocusInDetailPane(focused, containerRef.current) ||
      containerRef.current?.closest('[aria-hidden="true"], [inert]')
    if (isElsewhere || !items.length) return
    if (event.key === 'Enter' || event.key === ' ') {
      if (focused?.closest(PRESSABLE) || activeIndex < 0 || !onOpen) return
      event.preventDefault()
      onOpen(activeId!)
      return
    }
    const next = indexAfterKey(event.key, activeIndex, items.length)
    if (next === undefined || next === activeIndex) return
    event.preventDefault()
    onActiveChange(items[next]!)
  })
  useEffect(() => {
    if (!enabled) return undefined
    window.addEventListener('keydown', follow)
    return () => window.removeEventListener('keydown', follow)
  }, [enabled])

  useEffect(() => {
    if (!enabled || activeId === null) return
    const rows = containerRef.current?.querySelectorAll<HTMLElement>('[data-list-row-id]') ?? []
    const row = [...rows].find((element) => element.dataset.listRowId === activeId)
    row?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [enabled, activeId])

  return { containerRef, activeIndex }
}
