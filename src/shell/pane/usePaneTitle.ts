import { useEffect } from 'react'
import { useDetailPaneStore } from './detailPaneStore'

/**
 * Updates a record's title in the pane's header. An entry that was restored from a URL only has a general title, such as
 * "目标", and the title of one from the browser's history may be outdated.
 */
export function usePaneTitle(id: string, name: string | undefined): void {
  const { stack, restoreStack } = useDetailPaneStore()
  useEffect(() => {
    const hasOldName = (entry: (typeof stack)[number]) =>
      entry.kind === 'entity' && entry.id === id && entry.title !== name
    if (name && stack.some(hasOldName))
      restoreStack(stack.map((entry) => (hasOldName(entry) ? { ...entry, title: name } : entry)))
  }, [id, name, stack, restoreStack])
}
