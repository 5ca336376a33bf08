import { Suspense } from 'react'
import type { WorkspaceBlock } from '@/services/workspaceRecords'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { Skeleton } from '@/ui/page/Skeleton'

/** Loaded on demand: most workspaces have no UI block, and the rendering library is large. */
export const LazyUiBlock = lazyWithFallback(async () => (await import('./UiBlock')).UiBlock)

export const UiBlockView = ({ block: { title, ui } }: { block: WorkspaceBlock }) => (
  <section aria-label={title}>
    <Suspense fallback={<Skeleton className="h-20 rounded-card" />}>
      <LazyUiBlock component={ui?.component} props={ui?.props} />
    </Suspense>
  </section>
)
