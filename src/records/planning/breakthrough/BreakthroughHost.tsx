import { Suspense, useEffect, useState } from 'react'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { BREAKTHROUGH_START_EVENT, type BreakthroughStartDetail } from './breakthroughEvents'

const BreakthroughFlow = lazyWithFallback(async () => (await import('./BreakthroughFlow')).BreakthroughFlow)

/** Starts `BreakthroughFlow` when a card asks for it. If one is already running, it is replaced. */
export function BreakthroughHost() {
  const [started, setStarted] = useState<{ detail: BreakthroughStartDetail; at: number; path: string }>()
  useEffect(() => {
    const start = (event: Event) => {
      const { detail } = event as CustomEvent<BreakthroughStartDetail>
      if (detail.todoId) setStarted({ detail, at: event.timeStamp, path: window.location.pathname })
    }
    window.addEventListener(BREAKTHROUGH_START_EVENT, start)
    return () => window.removeEventListener(BREAKTHROUGH_START_EVENT, start)
  }, [])
  return (
    started && (
      <Suspense>
        <BreakthroughFlow
          key={started.at}
          todo={started.detail}
          path={started.path}
          onEnd={() => setStarted(undefined)}
        />
      </Suspense>
    )
  )
}
