import { Suspense, useEffect, useState } from 'react'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { registerInlineReadAloudBar } from './inlineReadAloudBars'
import { useReadAloudStore } from './useReadAloudStore'

const ReadAloudBar = lazyWithFallback(async () => (await import('./ReadAloudBar')).ReadAloudBar)

/** Playback bar inside a page. While it is mounted, the floating bar is hidden on this page. */
export function InlineReadAloudBar({ className }: { className?: string }) {
  const [path] = useState(() => window.location.pathname)
  const isReading = useReadAloudStore(({ status }) => status !== 'idle')
  useEffect(() => registerInlineReadAloudBar(path), [path])
  return <Suspense>{isReading && <ReadAloudBar className={className} />}</Suspense>
}
