import { useOpenInPaneOrRoute } from '@/shell/pane/useOpenInPaneOrRoute'

export const goalDetailHref = (id: string): string => `/goal-detail?id=${encodeURIComponent(id)}`

/** Opens a goal in the detail pane if there is room for it, otherwise on its own page. */
export function useOpenGoal() {
  const { open } = useOpenInPaneOrRoute()
  return (id: string, title: string | undefined, options?: { mode: 'push' }) =>
    open({ kind: 'entity', entity: 'goal', id, title: title || '目标' }, goalDetailHref(id), options)
}
