import { Suspense } from 'react'
import type { WorkspaceBlock } from '@/services/workspaceRecords'
import { lazyOrElse } from '@/ui/page/lazyOrElse'
import { Skeleton } from '@/ui/page/Skeleton'

/** Loaded on demand: most workspaces have no such block, and the rendering library is large. */
export const LateUiBlock = lazyOrElse(async () => (await import('./UiBlock')).UiBlock)

export const UiBlockView = ({ block: { title, ui } }: { block: WorkspaceBlock }) => (
  <section aria-label={title}>
    <Suspense fallback={<Skeleton className="h-20 rounded-card" />}>
      <LateUiBlock component={ui?.component} props={ui?.props} />
    </Suspense>
  </section>
)
