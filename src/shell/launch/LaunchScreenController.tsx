import { useEffect } from 'react'
import { useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { applySystemBarsFromTheme } from '../theme/systemBars'
import { hideHomeSnapshotWhenReady, hideHomeSnapshot } from './homeSnapshot'
import { useLaunchReadyStore } from './launchReadyStore'

const SPLASH_LIMIT_MS = 10_000
const ICON_AND_FONTS_MS = 1_200
/** The launch screen stays for at least MIN_SHOWN_MS, and for AFTER_CONTENT_MS after the first page has its content. */
const MIN_SHOWN_MS = 600
const AFTER_CONTENT_MS = 300
const FADE_MS = 450

const layerState = (): string | undefined => document.documentElement.dataset.appLaunch

let startedAt = 0

/**
 * At the start, a phone first shows its native splash screen, and then the launch screen of `index.html`. This
 * component switches from one to the other, and fades the launch screen out once the first page is ready.
 */
export function LaunchScreenController() {
  const contentReady = useLaunchReadyStore((store) => store.contentReady)
  const isHome = normalizeRoutePath(useLocation()[0]) === '/'
  useEffect(handOverFromSplash, [])
  useEffect(() => {
    if (isHome && contentReady) return hideHomeSnapshotWhenReady()
    if (!isHome) hideHomeSnapshot()
    return undefined
  }, [contentReady, isHome])

  useEffect(() => {
    if (!contentReady || layerState() !== 'visible') return
    let timer = setTimeout(
      () => {
        if (layerState() !== 'visible') return
        document.documentElement.dataset.appLaunch = 'fading'
        applySystemBarsFromTheme()
        timer = setTimeout(() => delete document.documentElement.dataset.appLaunch, FADE_MS)
      },
      Math.max(MIN_SHOWN_MS - (performance.now() - startedAt), AFTER_CONTENT_MS),
    )
    return () => clearTimeout(timer)
  }, [contentReady])
  return null
}

function handOverFromSplash(): (() => void) | undefined {
  if (!isNativeApp()) return undefined
  const hide = () => void nativePlugins.splashScreen.hide().catch(() => undefined)
  if (layerState() !== 'visible') {
    hide()
    return undefined
  }
  startedAt = performance.now()
  const limit = setTimeout(hide, SPLASH_LIMIT_MS)
  let isCancelled = false
  void layerIsComplete()
    .then(nextFrame)
    .then(nextFrame)
    .then(() => {
      if (isCancelled) return
      clearTimeout(limit)
      hide()
    })
  return () => {
    isCancelled = true
    clearTimeout(limit)
  }
}

const nextFrame = () => new Promise<unknown>((resolve) => requestAnimationFrame(resolve))

async function layerIsComplete(): Promise<void> {
  const icon = document.querySelector<HTMLImageElement>('[data-app-launch-icon]')
  const parts = Promise.allSettled([icon?.decode?.(), document.fonts?.ready])
  await Promise.race([parts, new Promise((resolve) => setTimeout(resolve, ICON_AND_FONTS_MS))])
}

/**
 * The home page itself reports when its chat is loaded. Other pages have their own loading state, so the launch screen
 * disappears as soon as one of them is open, for example after a tap on a notification.
 */
export function LaunchContentReadyRule() {
  const { isLoading, isAuthenticated } = useAuth()
  const route = normalizeRoutePath(useLocation()[0])
  // A signed-in user is about to leave the login page.
  const isLeaving = route === '/login' && isAuthenticated
  const isReady = !isLoading && route !== '/' && !isLeaving
  useEffect(() => {
    if (isReady) useLaunchReadyStore.getState().setContentReady()
  }, [isReady])
  return null
}
