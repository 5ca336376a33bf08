import { create } from 'zustand'
import { appRouter } from '@/core/navigation/appRouter'
import { endsWithSession } from '@/core/session/sessionEnd'
import { starNetworkHref } from '../stars/openStar'

/** The star in the middle of "关系网络": the one that the address names, until a tap leads on. */
export const useStarNetworkCentre = create<{ id?: string }>()(() => ({}))
endsWithSession(useStarNetworkCentre)

export const moveStarNetwork = (id: string | undefined): void => useStarNetworkCentre.setState({ id })

/** Also while the network is open, beside the pane that asks for it. */
export function openStarNetwork(id: string): void {
  moveStarNetwork(id)
  if (window.location.pathname === '/star-network') appRouter.replace(starNetworkHref(id))
  else appRouter.push(starNetworkHref(id))
}
