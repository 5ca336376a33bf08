import { Suspense, useState } from 'react'
import { usePathname, useSearch } from 'wouter/use-browser-location'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { isDefaultChatSession } from '@/core/navigation/chatLinks'
import { useHomeSnapshot } from '@/shell/launch/useHomeSnapshot'
import { cn } from '@/ui/cn'
import { ChatPageSkeleton } from '@/ui/page/ChatPageSkeleton'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { DayChat } from './DayChat'

const ContextChat = lazyWithFallback(async () => (await import('./context/ContextChat')).ContextChat)

/**
 * The home page with the main chat. "/?sessionId=goal:1" shows the chat about that goal on top of it. The main chat
 * stays mounted and keeps its state.
 */
export function HomePage() {
  useHomeSnapshot()
  const isHere = usePathname() === '/'
  const named = new URLSearchParams(useSearch()).get('sessionId')
  const sessionId = isHere && named && !isDefaultChatSession(named) ? named : undefined
  const isDayShown = isHere && !sessionId
  const [wasDayShown, setWasDayShown] = useState(isDayShown)
  if (isDayShown && !wasDayShown) setWasDayShown(true)
  return (
    <div className="relative h-full">
      {wasDayShown && (
        <div inert={!!sessionId} className={cn('h-full', sessionId && 'invisible')}>
          <PageActivityProvider active={isDayShown}>
            <DayChat />
          </PageActivityProvider>
        </div>
      )}
      {sessionId && (
        <div className="absolute inset-0">
          <Suspense fallback={<ChatPageSkeleton />}>
            <ContextChat key={sessionId} sessionId={sessionId} />
          </Suspense>
        </div>
      )}
    </div>
  )
}
