import { useSyncExternalStore } from 'react'
import { layoutModeByWidth, resolveLayoutMode, type LayoutMode } from '@/core/platform/layoutMode'
import { isMobileUserAgent, isNativeApp } from '@/core/platform/platform'
import { FINE_POINTER_QUERY, hasFinePointer } from './finePointer'
import { watchMediaQuery } from './watchMediaQuery'

export interface LayoutState {
  width: number
  hasFinePointer: boolean
  modeByWidth: LayoutMode
  mode: LayoutMode
  ready: boolean
}

/** The current layout for this window and device. */
export const useLayoutMode = (): LayoutState => useLayoutPart((layout) => layout)

/** Reads one part of the layout, so that the component renders again only when this part changes. */
export const useLayoutPart = <Part>(read: (layout: LayoutState) => Part): Part =>
  useSyncExternalStore(follow, () => read(layoutForAll()))

/**
 * The layout shared by all components. Every row of a list uses it, and reading the window's width each time would
 * force the browser to lay out the page.
 */
let shared: LayoutState | undefined
const followers = new Set<() => void>()
let leaveWindow = () => {}

function layoutForAll(): LayoutState {
  if (!shared || !followers.size) share(readLayout())
  return shared!
}

function share(now: LayoutState): void {
  if (!shared || !isSameLayout(shared, now)) shared = now
}

function follow(onChange: () => void): () => void {
  if (!followers.size)
    leaveWindow = watchWindow(() => {
      share(readLayout())
      followers.forEach((tell) => tell())
    })
  followers.add(onChange)
  return () => {
    followers.delete(onChange)
    if (!followers.size) leaveWindow()
  }
}

/** Reads the layout from the window, without the shared state. */
export function readLayout(): LayoutState {
  const width = window.innerWidth
  const finePointer = hasFinePointer()
  const device = { width, hasFinePointer: finePointer, isNativeApp: isNativeApp(), isMobileWeb: isMobileUserAgent() }
  return {
    width,
    hasFinePointer: finePointer,
    modeByWidth: layoutModeByWidth(width),
    mode: resolveLayoutMode(device),
    ready: true,
  }
}

const isSameLayout = (a: LayoutState, b: LayoutState): boolean =>
  a.width === b.width && a.hasFinePointer === b.hasFinePointer && a.mode === b.mode

/** Resizing a window fires many events per frame. `onChange` is called once for all of them, in the next frame. */
function watchWindow(onChange: () => void): () => void {
  let frame = 0
  const schedule = () => {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(onChange)
  }
  window.addEventListener('resize', schedule)
  window.addEventListener('orientationchange', schedule)
  const leavePointer = watchMediaQuery(FINE_POINTER_QUERY, schedule)
  // The window may have changed between the first render and this subscription.
  schedule()
  return () => {
    cancelAnimationFrame(frame)
    window.removeEventListener('resize', schedule)
    window.removeEventListener('orientationchange', schedule)
    leavePointer()
  }
}
