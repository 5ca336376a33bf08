import { Capacitor } from '@capacitor/core'
import { useEffect, useState } from 'react'
import { PHONE_MEDIA_QUERY } from '@/core/platform/layoutMode'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { getPlatformName, isNativeApp } from '@/core/platform/platform'
import { focusedField } from '@/ui/layout/focusedField'
import { watchMediaQuery } from '@/ui/layout/watchMediaQuery'
import { createImeMotion } from './imeMotion'

type Report = (isOpen: boolean) => void

/** The keyboard counts as open if the viewport has lost more height than this. */
const OPEN_ABOVE_PX = 100
const CLOSED_UP_TO_PX = 80
/** How long the size of the viewport can change after the phone was rotated. */
const TURN_MS = 200

/**
 * A window can lose height for many reasons. Only on a touch device with a focused text field the reason is a keyboard.
 */
const mayHaveKeyboard = (): boolean => window.matchMedia('(any-pointer: coarse)').matches && focusedField() !== null

const isPhoneWide = (): boolean => window.matchMedia(PHONE_MEDIA_QUERY).matches

/** Whether a soft keyboard covers part of a phone's screen. */
export function useSoftKeyboardOpen(): boolean {
  const [isOpen, setIsOpen] = useState(false)
  useEffect(() => {
    const hasKeyboardEvents = isNativeApp() && Capacitor.isPluginAvailable('Keyboard')
    return hasKeyboardEvents ? watchNativeKeyboard(setIsOpen) : watchViewport(setIsOpen)
  }, [])
  return isOpen
}

function watchNativeKeyboard(report: Report): () => void {
  const { keyboard } = nativePlugins
  let isKeyboardOpen = false
  const set = (isOpen: boolean) => {
    isKeyboardOpen = isOpen
    report(isOpen && isPhoneWide())
  }
  const motion = getPlatformName() === 'android' ? createImeMotion(() => set(false)) : undefined
  const shown = ({ keyboardHeight }: { keyboardHeight: number }) => {
    if (isPhoneWide()) motion?.show(keyboardHeight)
    set(true)
  }
  const handles = [
    keyboard.addListener('keyboardWillShow', shown),
    keyboard.addListener('keyboardDidShow', shown),
    keyboard.addListener('keyboardWillHide', () => motion?.hide(false)),
    keyboard.addListener('keyboardDidHide', () => (motion ? motion.hide(true) : set(false))),
  ]
  const stopWatching = watchMediaQuery(PHONE_MEDIA_QUERY, () => report(isKeyboardOpen && isPhoneWide()))
  return () => {
    stopWatching()
    motion?.dispose()
    handles.forEach((handle) => handle.then((listener) => listener.remove()).catch(() => undefined))
  }
}

/** Browsers don't report the keyboard, so it is detected by the height of the viewport. */
function watchViewport(report: Report): () => void {
  const viewport = window.visualViewport
  const read = () => ({ inner: window.innerHeight, visible: viewport?.height ?? window.innerHeight })
  let baseline = read()
  let turning: ReturnType<typeof setTimeout> | undefined

  const restart = () => {
    baseline = read()
    report(false)
  }
  const measure = () => {
    if (!isPhoneWide() || !mayHaveKeyboard()) {
      restart()
      return
    }
    const now = read()
    const shrink = Math.max(baseline.inner - now.inner, baseline.visible - now.visible)
    if (shrink > OPEN_ABOVE_PX) report(true)
    else if (shrink <= CLOSED_UP_TO_PX) report(false)
    if (shrink <= 0) baseline = now
  }
  const turned = () => {
    clearTimeout(turning)
    turning = setTimeout(restart, TURN_MS)
  }

  window.addEventListener('resize', measure)
  viewport?.addEventListener('resize', measure)
  document.addEventListener('visibilitychange', measure)
  window.addEventListener('orientationchange', turned)
  const stopWatching = watchMediaQuery(PHONE_MEDIA_QUERY, restart)
  return () => {
    clearTimeout(turning)
    window.removeEventListener('resize', measure)
    viewport?.removeEventListener('resize', measure)
    document.removeEventListener('visibilitychange', measure)
    window.removeEventListener('orientationchange', turned)
    stopWatching()
  }
}
