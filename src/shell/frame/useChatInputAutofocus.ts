import { useEffect } from 'react'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { isDesktopWeb } from '@/core/platform/platform'
import { focusedField } from '@/ui/layout/focusedField'

/** The chat pages, each with the `data-page` value of the element that contains its composer. */
const REGIONS: Partial<Record<string, string>> = {
  '/': 'home',
  '/notes': 'memory',
  '/notes/stream': 'current',
  '/tasks/detail': 'current',
}

const RETRY_MS = 50
const GIVE_UP_MS = 5_000

const OPEN_MODALS = [
  '[aria-modal="true"]',
  '[role="dialog"][data-state="open"]',
  '[role="alertdialog"][data-state="open"]',
  '[data-slot="dialog-content"][data-state="open"]',
  '[data-slot="sheet-content"][data-state="open"]',
].join()

/** On desktops, focuses the composer as soon as a chat opens, unless the user is already doing something else. */
export function useChatInputAutofocus(path: string, enabled: boolean): void {
  useEffect(() => {
    const region = REGIONS[normalizeRoutePath(path)]
    if (!enabled || !region || !isDesktopWeb() || document.hidden) return
    const start = Date.now()
    let timer: ReturnType<typeof setTimeout> | undefined

    const end = () => {
      clearTimeout(timer)
      window.removeEventListener('pointerdown', end, true)
      window.removeEventListener('keydown', end, true)
    }
    const attempt = () => {
      const input = isUserBusy() ? null : findChatInput(region)
      if (input === undefined && Date.now() - start < GIVE_UP_MS) {
        timer = setTimeout(attempt, RETRY_MS)
        return
      }
      if (input && input !== document.activeElement) focusAtEnd(input)
      end()
    }
    window.addEventListener('pointerdown', end, true)
    window.addEventListener('keydown', end, true)
    attempt()
    return end
  }, [path, enabled])
}

function focusAtEnd(input: HTMLTextAreaElement): void {
  input.focus({ preventScroll: true })
  try {
    input.setSelectionRange(input.value.length, input.value.length)
  } catch {
    // If the caret can't be moved, it stays where the browser has put it.
  }
}

const isUserBusy = (): boolean =>
  [...document.querySelectorAll<HTMLElement>(OPEN_MODALS)].some(isVisible) ||
  document.activeElement instanceof HTMLSelectElement ||
  focusedField()?.hasAttribute('data-chat-input') === false

function findChatInput(region: string): HTMLTextAreaElement | undefined {
  const inputs = document.querySelectorAll<HTMLTextAreaElement>(`[data-page="${region}"] textarea[data-chat-input]`)
  return [...inputs].find(
    (input) => !input.disabled && !input.readOnly && isVisible(input) && isOnScreen(input.getBoundingClientRect()),
  )
}

function isVisible(element: HTMLElement): boolean {
  for (let current: HTMLElement | null = element; current; current = current.parentElement) {
    const { display, visibility, opacity } = getComputedStyle(current)
    if (current.hidden || display === 'none' || /hidden|collapse/.test(visibility) || opacity === '0') return false
  }
  return true
}

const isOnScreen = ({ width, height, left, right }: DOMRect): boolean =>
  (!width && !height) || (right > 0 && left < window.innerWidth)
