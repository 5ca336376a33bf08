import { networkStatusMonitor } from './networkStatusMonitor'

/** Runs each time the server can be reached again; gives back how to stop. */
export function whenServerReturns(run: () => void): () => void {
  let wasAway = networkStatusMonitor.get().state !== 'online'
  return networkStatusMonitor.subscribe(({ state }) => {
    const isAway = state !== 'online'
    if (wasAway && !isAway) run()
    wasAway = isAway
  })
}
