import { useOpenInPaneOrRoute } from '@/shell/pane/useOpenInPaneOrRoute'
import { NAMELESS_STAR } from './starLabels'

export const starDetailHref = (id: string): string => `/star-detail?id=${encodeURIComponent(id)}`
export const starNetworkHref = (id: string): string => `/star-network?id=${encodeURIComponent(id)}`

/** Opens a star in the detail pane or on its own page. With "push" the user can go back to the previous star. */
export function useOpenStar(): (star: { id: string; name?: string }, mode?: 'push') => void {
  const { open } = useOpenInPaneOrRoute()
  return ({ id, name }, mode) =>
    open({ kind: 'entity', entity: 'star', id, title: name || NAMELESS_STAR }, starDetailHref(id), { mode })
}
