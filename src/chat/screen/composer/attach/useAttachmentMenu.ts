import { useEffect, useEffectEvent, useId, useLayoutEffect, useState, type RefObject } from 'react'
import { flushSync } from 'react-dom'
import { usePageActivity } from '@/core/activity/PageActivity'
import { registerBackInterceptor } from '@/core/navigation/BackInterceptorStack'
import { checkForRecentScreenshot } from '../offers/screenshotInbox'
import { AttachMenuReveal } from './AttachMenuReveal'
import { bindAttachMenuSwipe } from './bindAttachMenuSwipe'

/** A finger that moves further scrolls; it does not mean the place where it came down. */
const TAP_SLOP_PX = 8
const INSIDE = '[data-chat-attach-menu], [data-testid="chat-attach-button"], [data-testid="screenshot-hint"]'

interface AttachmentMenuOptions {
  /** The composer's input row; the menu stands below it. */
  row: RefObject<HTMLElement | null>
  /** Phones only: elsewhere the button opens the file dialog at once. */
  enabled: boolean
  /** The composer stands at the page's lower edge and the menu slides in below it; within a sheet it just opens. */
  slides: boolean
}

/** The attachment menu's opening and closing: by its button, a swipe, back, a tap beside it, and leaving the page. */
export function useAttachmentMenu({ row, enabled, slides }: AttachmentMenuOptions) {
  const { visible } = usePageActivity()
  const owner = useId()
  const [reveal] = useState(() => new AttachMenuReveal())
  const [phase, setPhase] = useState<'closed' | 'moving' | 'open'>('closed')
  if (phase !== 'closed' && !(visible && enabled)) setPhase('closed')

  const begin = () => {
    // It has to be in the page to be measured.
    flushSync(() => setPhase('moving'))
    reveal.measure(row.current?.parentElement?.querySelector<HTMLElement>('[data-chat-attach-menu]'))
    return reveal.travel
  }
  const settle = (target: 0 | 1) => {
    // A keyboard would take the menu's room.
    if (target && document.activeElement instanceof HTMLTextAreaElement) document.activeElement.blur()
    reveal.settle(target, () => setPhase(target ? 'open' : 'closed'))
  }
  const turn = (target: 0 | 1) => {
    if (!slides) {
      setPhase(target ? 'open' : 'closed')
      return
    }
    begin()
    // One that is still on its way turns round where it is.
    if (phase !== 'moving') reveal.show(1 - target)
    settle(target)
  }
  const close = useEffectEvent(() => turn(0))
  const isOpen = useEffectEvent(() => phase === 'open')
  const pull = useEffectEvent(begin)
  const release = useEffectEvent(settle)

  useLayoutEffect(() => {
    const { dataset } = document.documentElement
    if (phase === 'closed' || !slides) return
    dataset.chatAttach = phase === 'open' ? 'on' : 'dragging'
    dataset.chatAttachOwner = owner
    return () => {
      // Another composer may have opened its own menu meanwhile.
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
      begin: () => pull(),
      show: (progress) => reveal.show(progress),
      settle: (target) => release(target),
    })
    return () => {
      stopSwipes()
      reveal.stop()
    }
  }, [canSwipe, reveal, row])

  return {
    isOpen: phase !== 'closed',
    close: () => setPhase('closed'),
    toggle: () => turn(phase === 'closed' ? 1 : 0),
  }
}

function onTapBeside(tapped: () => void): () => void {
  let start: { x: number; y: number } | undefined
  const down = ({ clientX: x, clientY: y, isPrimary, target }: PointerEvent) => {
    start = isPrimary && !(target as Element).closest(INSIDE) ? { x, y } : undefined
  }
  const up = ({ clientX, clientY }: PointerEvent) => {
    if (start && Math.hypot(clientX - start.x, clientY - start.y) <= TAP_SLOP_PX) tapped()
    start = undefined
  }
  document.addEventListener('pointerdown', down, true)
  document.addEventListener('pointerup', up, true)
  return () => {
    document.removeEventListener('pointerdown', down, true)
    document.removeEventListener('pointerup', up, true)
  }
}
