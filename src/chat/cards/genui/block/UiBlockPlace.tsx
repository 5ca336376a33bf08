import { Suspense } from 'react'
import { useUiBlockStore } from '@/chat/engine/messages/uiBlockStore'
import { lazyOrElse } from '@/ui/page/lazyOrElse'
import { UiBlockSkeleton } from './UiBlockSkeleton'

const UiBlock = lazyOrElse(async () => (await import('./UiBlock')).UiBlock)

/** Where a block stands in a reply. Its code, with the library that draws it, comes with the first one. */
export function UiBlockPlace({ uiId }: { uiId: string }) {
  const isKnown = useUiBlockStore(({ blocks }) => Boolean(blocks[uiId] && blocks[uiId].status !== 'error'))
  if (!isKnown) return null
  return (
    <Suspense fallback={<UiBlockSkeleton />}>
      <UiBlock uiId={uiId} />
    </Suspense>
  )
}
