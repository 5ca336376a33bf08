import { useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState, type RefObject } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { registerBackInterceptor } from '@/core/base/BackInterceptorStack'

/** A finger that moves further scrolls; it does not mean the place where it came down. */
const TAP_SLOP_PX = 8
const INSIDE = '[data-chat-attach-menu], [data-testid="chat-attach-button"]'

/** Whether the attachment menu is open. Back, a tap beside it and leaving the page close it. */
export function useAttachmentMenu(row: RefObject<HTMLElement | null>) {
  const { visible } = usePageActivity()
  const owner = useId()
  const [isOpen, setIsOpen] = useState(false)
  const topBefore = useRef<number>(undefined)
  if (isOpen && !visible) setIsOpen(false)

  const setOpen = (next: boolean) => {
    topBefore.current = row.current?.getBoundingClientRect().top
    setIsOpen(next)
  }
  const close = useEffectEvent(() => setOpen(false))

  useLayoutEffect(() => {
    const { dataset } = document.documentElement
    if (isOpen) {
      dataset.chatAttach = 'on'
      dataset.chatAttachOwner = owner
    }
    if (row.current && topBefore.current !== undefined) glideFrom(row.current, topBefore.current)
    topBefore.current = undefined
    return () => {
      // Another composer may have opened its own menu meanwhile.
      if (!isOpen || dataset.chatAttachOwner !== owner) return
      delete dataset.chatAttach
      delete dataset.chatAttachOwner
    }
  }, [isOpen, owner, row])

  useEffect(() => {
    if (!isOpen) return
    const stopBack = registerBackInterceptor(() => {
      close()
      return true
    })
    const stopTaps = onTapBeside(() => close())
    return () => {
      stopBack()
      stopTaps()
    }
  }, [isOpen])

  return { isOpen, close: () => setOpen(false), toggle: () => setOpen(!isOpen) }
}

/** The dock takes its new place at once; the eye sees it go there. */
function glideFrom(row: HTMLElement, before: number): void {
  const panel = row.parentElement
  const distance = before - row.getBoundingClientRect().top
  const duration = parseFloat(getComputedStyle(row).getPropertyValue('--duration-base'))
  if (!panel?.animate || !distance || !duration) return
  panel.animate([{ transform: `translateY(${distance}px)` }, { transform: 'none' }], { duration, easing: 'ease-out' })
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
