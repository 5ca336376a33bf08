import { useEffect } from 'react'
import { useDetailPaneStore } from './detailPaneStore'
import { paneRecordId, withPaneTitle } from './paneEntry'

/**
 * Updates the title of a record, file or web page in the pane's header. An entry that was restored from a URL only has a
 * general title, such as "目标", and the title of one from the browser's history may be outdated.
 */
export function usePaneTitle(id: string | undefined, name: string | undefined): void {
  const { stack, restoreStack } = useDetailPaneStore()
  useEffect(() => {
    if (!id || !name) return
    const named = stack.map((entry) => (paneRecordId(entry) === id ? withPaneTitle(entry, name) : entry))
    if (named.some((entry, at) => entry !== stack[at])) restoreStack(named)
  }, [id, name, stack, restoreStack])
}
