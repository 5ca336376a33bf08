import { useEffect, useEffectEvent, useId, useLayoutEffect, useState, type RefObject } from 'react'
import { flushSync } from 'react-dom'
import { usePageActivity } from '@/core/activity/PageActivity'
import { registerBackInterceptor } from '@/core/navigation/BackInterceptorStack'
import { checkForRecentScreenshot } from '../offers/screenshotInbox'
import { AttachMenuReveal } from './AttachMenuReveal'
import { bindAttachMenuSwipe } from './bindAttachMenuSwipe'

/** A finger that moves further than this is scrolling, not tapping. */
const TAP_SLOP_PX = 8
/**
 * A finger that rests this long isn't tapping. It opens the menu of a message (`LONG_PRESS_MS` in `MessageTouch.ts`).
 * If the attachment menu closed then, the messages would move away from the menu that has just opened.
 */
const HOLD_MS = 450
const INSIDE = '[data-chat-attach-menu], [data-testid="chat-attach-button"], [data-testid="screenshot-hint"]'

interface AttachmentMenuOptions {
  /** The composer's input row; the menu is shown below it. */
  row: RefObject<HTMLElement | null>
  /** False on desktops, where `AttachButton` opens a menu of its own. */
  enabled: boolean
  /**
   * True if the composer is docked at the bottom of the page: the menu slides in below it. In a sheet it just opens.
   */
  slides: boolean
}

/**
 * Opens and closes the attachment menu of phones: by its button, a swipe, "back", a tap outside and leaving the page.
 */
export function useAttachmentMenu({ row, enabled, slides }: AttachmentMenuOptions) {
  const { visible } = usePageActivity()
  const owner = useId()
  const [reveal] = useState(() => new AttachMenuReveal())
  const [phase, setPhase] = useState<'closed' | 'moving' | 'open'>('closed')
  if (phase !== 'closed' && !(visible && enabled)) setPhase('closed')

  const begin = () => {
    // The menu has to be rendered before it can be measured.
    flushSync(() => setPhase('moving'))
    reveal.measure(row.current?.parentElement?.querySelector<HTMLElement>('[data-chat-attach-menu]'))
    return reveal.travel
  }
  const settle = (target: 0 | 1) => {
    // Closes the keyboard, which would cover the menu.
    if (target && document.activeElement instanceof HTMLTextAreaElement) document.activeElement.blur()
    reveal.settle(target, () => setPhase(target ? 'open' : 'closed'))
  }
  const moveTo = (target: 0 | 1) => {
    if (!slides) {
      setPhase(target ? 'open' : 'closed')
      return
    }
    begin()
    // Sets the start position. A menu that is still moving goes on from where it is.
    if (phase !== 'moving') reveal.show(1 - target)
    settle(target)
  }
  const close = useEffectEvent(() => moveTo(0))
  const isOpen = useEffectEvent(() => phase === 'open')
  const beginNow = useEffectEvent(begin)
  const settleNow = useEffectEvent(settle)

  useLayoutEffect(() => {
    const { dataset } = document.documentElement
    if (phase === 'closed' || !slides) return
    dataset.chatAttach = phase === 'open' ? 'on' : 'dragging'
    dataset.chatAttachOwner = owner
    return () => {
      // Another composer may have opened its own menu meanwhile, and needs these attributes.
      if (dataset.chatAttachOwner !== owner) return
      delete dataset.chatAttach
      delete dataset.chatAttachOwner
    }
  }, [phase, owner, slides])

  useEffect(() => {
    if (phase !== 'open') return
    void checkForRecentScreenshot()
    const stopBack = registerBackInterceptor(() => {
      close()
      return true
    })
    const stopTaps = onTapBeside(() => close())
    return () => {
      stopBack()
      stopTaps()
    }
  }, [phase])

  const canSwipe = enabled && visible && slides
  useEffect(() => {
    const panel = row.current?.parentElement
    if (!panel || !canSwipe) return
    const stopSwipes = bindAttachMenuSwipe(panel, {
      isOpen: () => isOpen(),
      begin: () => beginNow(),
      show: (progress) => reveal.show(progress),
      settle: (target) => settleNow(target),
    })
    return () => {
      stopSwipes()
      reveal.stop()
    }
  }, [canSwipe, reveal, row])

  return {
    isOpen: phase !== 'closed',
    close: () => setPhase('closed'),
    toggle: () => moveTo(phase === 'closed' ? 1 : 0),
  }
}

function onTapBeside(tapped: () => void): () => void {
  let start: PointerEvent | undefined
  const down = (event: PointerEvent) => {
    start = event.isPrimary && !(event.target as Element).closest(INSIDE) ? event : undefined
  }
  const up = ({ clientX, clientY, timeStamp }: PointerEvent) => {
    const isStill = start && Math.hypot(clientX - start.clientX, clientY - start.clientY) <= TAP_SLOP_PX
    if (isStill && timeStamp - start!.timeStamp < HOLD_MS) tapped()
    start = undefined
  }
  document.addEventListener('pointerdown', down, true)
  document.addEventListener('pointerup', up, true)
  return () => {
    document.removeEventListener('pointerdown', down, true)
    document.removeEventListener('pointerup', up, true)
  }
}
