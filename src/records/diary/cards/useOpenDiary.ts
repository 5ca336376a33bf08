import { useOpenInPaneOrRoute } from '@/shell/pane/useOpenInPaneOrRoute'

export const diaryHref = (id: string): string => `/diary-detail?id=${encodeURIComponent(id)}`

/** Opens a diary in the pane beside the page on wide windows, otherwise on its own page. */
export function useOpenDiary() {
  const { open } = useOpenInPaneOrRoute()
  return (id: string, title: string, options?: { mode: 'push' }) =>
    open({ kind: 'entity', entity: 'diary', id, title }, diaryHref(id), options)
}
