import { useEffect, useRef, type RefObject } from 'react'
import { focusedField } from '@/ui/layout/focusedField'
import { isDetailPaneFullscreen, useDetailPaneStore } from './detailPaneStore'
import { detailPaneEntryKey, entityFromPaneParam } from './paneEntry'
import { clearPaneFromHistory, readPaneFromHistory, writePaneToHistory } from './paneHistory'
import { defaultPaneWidth } from './paneWidth'

/** Keeps the pane in step with the window, the history, the keyboard and the focus. Its scrolling part gets that, so that keys turn its pages. */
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
      // A reload keeps the history's entry; an address that was sent to somebody has none.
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
      // Also out of its zoom, or the next thing would open over the whole page.
      else close()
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

/** What opens has the focus; when the pane closes, whatever opened it has it again. */
function useFocusOfPane(body: RefObject<HTMLElement | null>, key: string | undefined): void {
  const opener = useRef<Element | null>(null)
  // What an address or the way out of the settings brought back was opened by nobody.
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
    // The assistant opens things too, while one writes to it.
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
