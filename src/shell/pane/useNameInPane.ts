import { useEffect } from 'react'
import { useDetailPaneStore } from './detailPaneStore'

/** The pane's header calls a record as it is called now: an address knows no name, and the history an older one. */
export function useNameInPane(id: string, name: string | undefined): void {
  const { stack, restoreStack } = useDetailPaneStore()
  useEffect(() => {
    const hasOldName = (entry: (typeof stack)[number]) =>
      entry.kind === 'entity' && entry.id === id && entry.title !== name
    if (name && stack.some(hasOldName))
      restoreStack(stack.map((entry) => (hasOldName(entry) ? { ...entry, title: name } : entry)))
  }, [id, name, stack, restoreStack])
}
