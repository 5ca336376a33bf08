import { networkStatusMonitor } from './networkStatusMonitor'

/** Calls `run` whenever the server can be reached again. Returns a function that stops this. */
export function whenServerReturns(run: () => void): () => void {
  let wasAway = networkStatusMonitor.get().state !== 'online'
  return networkStatusMonitor.subscribe(({ state }) => {
    const isAway = state !== 'online'
    if (wasAway && !isAway) run()
    wasAway = isAway
  })
}
