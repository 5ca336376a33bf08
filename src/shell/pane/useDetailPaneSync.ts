import { useEffect, useRef, type RefObject } from 'react'
import { focusedField } from '@/ui/layout/focusedField'
import { isDetailPaneFullscreen, useDetailPaneStore } from './detailPaneStore'
import { detailPaneEntryKey, entityFromPaneParam } from './paneEntry'
import { clearPaneFromHistory, readPaneFromHistory, writePaneToHistory } from './paneHistory'
import { defaultPaneWidth } from './paneWidth'

/**
 * Connects the pane with the window's size, the browser's history, the keyboard and the focus. `body` is the scroll
 * container of the pane. It gets the focus, so that keys scroll it.
 */
export function useDetailPaneSync(body: RefObject<HTMLElement | null>): void {
  const top = useDetailPaneStore(({ stack }) => stack[stack.length - 1])
  useEffect(() => {
    const { setPaneAvailable } = useDetailPaneStore.getState()
    setPaneAvailable(true)
    return () => setPaneAvailable(false)
  }, [])
  useWidthOfWindow()
  useFocusOfPane(body, top && detailPaneEntryKey(top))

  const hasRestored = useRef(false)
  useEffect(() => {
    if (!hasRestored.current) {
      hasRestored.current = true
      const { stack, restoreStack } = useDetailPaneStore.getState()
      const param = new URLSearchParams(window.location.search).get('pane')
      // After a reload, the browser's history still has the whole entry. If the user has opened a link from somebody
      // else, the history is empty, and the entry is created from the URL alone.
      const entry = (param && readPaneFromHistory()) || entityFromPaneParam(param)
      if (!stack.length && entry) {
        restoreStack([entry])
        return
      }
    }
    if (top) writePaneToHistory(top)
    else clearPaneFromHistory()
  }, [top])

  useEffect(() => {
    const follow = () => {
      const { restoreStack, close } = useDetailPaneStore.getState()
      const entry = readPaneFromHistory()
      if (entry) restoreStack([entry])
      // `close` also exits full screen. Otherwise the next entry would cover the whole page.
      else {
        close()
        // Removes a deleted record from the URL, which a reload would open.
        clearPaneFromHistory()
      }
    }
    window.addEventListener('popstate', follow)
    window.addEventListener('keydown', handlePaneKey)
    return () => {
      window.removeEventListener('popstate', follow)
      window.removeEventListener('keydown', handlePaneKey)
    }
  }, [])
}

function useWidthOfWindow(): void {
  useEffect(() => {
    const follow = () => {
      const { width, widthCustomized, setWidth } = useDetailPaneStore.getState()
      setWidth(widthCustomized ? width : defaultPaneWidth(window.innerWidth), window.innerWidth)
    }
    follow()
    window.addEventListener('resize', follow)
    return () => window.removeEventListener('resize', follow)
  }, [])
}

/** Moves the focus to an opened entry, and returns it to the opener when the pane closes. */
function useFocusOfPane(body: RefObject<HTMLElement | null>, key: string | undefined): void {
  const opener = useRef<Element | null>(null)
  // The pane is unmounted while the settings are open. When it comes back with the same entry, it must not take the
  // focus.
  const last = useRef(key)
  useEffect(() => {
    if (key === last.current) return
    last.current = key
    const before = document.activeElement
    const pane = body.current?.closest('aside')
    if (!key) {
      const { current } = opener
      opener.current = null
      if (current instanceof HTMLElement && current.isConnected && !focusedField()) current.focus()
      return
    }
    if (pane?.contains(before)) return
    opener.current = before === document.body ? null : before
    // The assistant can also open entries, while the user is typing a message. The field then keeps the focus.
    if (opener.current && !focusedField()) body.current?.focus({ preventScroll: true })
  }, [body, key])
}

const TYPING = 'input, textarea, [contenteditable=""], [contenteditable="true"], [role="dialog"], [role="alertdialog"]'

function handlePaneKey(event: KeyboardEvent): void {
  const state = useDetailPaneStore.getState()
  if ((event.ctrlKey || event.metaKey) && event.key === '\\') {
    event.preventDefault()
    state.close()
    return
  }
  const isElsewhere = event.target instanceof Element && event.target.closest(TYPING)
  if (event.key !== 'Escape' || event.defaultPrevented || isElsewhere || !state.stack.length) return
  if (isDetailPaneFullscreen(state)) state.setFullscreen(false)
  else if (state.stack.length > 1) state.pop()
  else state.close()
}
