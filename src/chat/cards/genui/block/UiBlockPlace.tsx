import { Suspense } from 'react'
import { useUiBlockStore } from '@/chat/engine/messages/uiBlockStore'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { UiBlockSkeleton } from './UiBlockSkeleton'

const UiBlock = lazyWithFallback(async () => (await import('./UiBlock')).UiBlock)

/** The place of a generated block in a reply. The code and the library for it are loaded with the first block. */
export function UiBlockPlace({ uiId }: { uiId: string }) {
  const isKnown = useUiBlockStore(({ blocks }) => Boolean(blocks[uiId] && blocks[uiId].status !== 'error'))
  if (!isKnown) return null
  return (
    <Suspense fallback={<UiBlockSkeleton />}>
      <UiBlock uiId={uiId} />
    </Suspense>
  )
}
