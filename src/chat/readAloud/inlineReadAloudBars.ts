/*
 * Tells the floating bar which pages have an inline bar, through a small store outside React.
 */
import { useSyncExternalStore } from 'react'
import { normalizeRoutePath } from '@/core/pages/routePath'

/** Number of inline playback bars by page. On these pages the floating bar is hidden. */
const counts = new Map<string, number>()
const listeners = new Set<() => void>()

/**
 * The returned function must be called only once, since each call subtracts one. Counting keeps a
 * page registered while a second bar is still mounted there.
 */
export function registerInlineReadAloudBar(path: string): () => void {
  const page = normalizeRoutePath(path)
  const add = (change: number) => {
    const count = (counts.get(page) ?? 0) + change
    if (count) counts.set(page, count)
    else counts.delete(page)
    listeners.forEach((tell) => tell())
  }
  add(1)
  return () => add(-1)
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

export const useHasInlineReadAloudBar = (path: string): boolean =>
  useSyncExternalStore(subscribe, () => counts.has(normalizeRoutePath(path)))
