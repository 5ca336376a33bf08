import { create } from 'zustand'
import { appRouter } from '@/core/navigation/appRouter'
import { endsWithSession } from '@/core/session/sessionEnd'
import { starNetworkHref } from '../stars/openStar'

/**
 * The star that the user has tapped in "关系网络", and that is in the centre now. If undefined, the star from the URL is in
 * the centre.
 */
export const useStarNetworkCentre = create<{ id?: string }>()(() => ({}))
endsWithSession(useStarNetworkCentre)

export const moveStarNetwork = (id: string | undefined): void => useStarNetworkCentre.setState({ id })

/** Opens "关系网络" for a star, also if that page is already open next to the detail pane. */
export function openStarNetwork(id: string): void {
  moveStarNetwork(id)
  if (window.location.pathname === '/star-network') appRouter.replace(starNetworkHref(id))
  else appRouter.push(starNetworkHref(id))
}
