import { useEffect, useRef } from 'react'
import { isDetailPaneFullscreen, useDetailPaneStore } from './detailPaneStore'
import { entityFromPaneParam } from './paneEntry'
import { clearPaneFromHistory, readPaneFromHistory, writePaneToHistory } from './paneHistory'
import { defaultPaneWidth } from './paneWidth'

/** Keeps the pane in step with the window, the history, the keyboard and the focus. */
export function useDetailPaneSync(): void {
  const top = useDetailPaneStore(({ stack }) => stack[stack.length - 1])
  useEffect(() => {
    const { setPaneAvailable } = useDetailPaneStore.getState()
    setPaneAvailable(true)
    return () => setPaneAvailable(false)
  }, [])
  useWidthOfWindow()
  useFocusReturn(top !== undefined)

  const hasRestored = useRef(false)
  useEffect(() => {
    if (!hasRestored.current) {
      hasRestored.current = true
      const { stack, restoreStack } = useDetailPaneStore.getState()
      const entry = entityFromPaneParam(new URLSearchParams(window.location.search).get('pane'))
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

/** Whoever opened the pane has the focus again when it closes. */
function useFocusReturn(isOpen: boolean): void {
  useEffect(() => {
    if (!isOpen) return
    const before = document.activeElement
    return () => {
      if (before instanceof HTMLElement && before !== document.body && before.isConnected) before.focus()
    }
  }, [isOpen])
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
