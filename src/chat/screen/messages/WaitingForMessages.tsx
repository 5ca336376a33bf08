import type { ReactNode } from 'react'
import { useDelayedFlag } from '@/ui/useDelayedFlag'
import { ChatInitializingIndicator } from '../banners'

/**
 * Shown until the first messages are known: `slot`, or a loading indicator. The indicator appears after a delay, so
 * that a short wait shows nothing.
 */
export function WaitingForMessages({ slot }: { slot: ReactNode }) {
  const isLong = useDelayedFlag(true, 1_000)
  return slot ?? (isLong && <ChatInitializingIndicator />)
}
