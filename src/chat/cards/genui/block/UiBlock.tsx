import { useDeferredValue, useMemo, useState } from 'react'
import { useUiBlockStore } from '@/chat/engine/messages/uiBlockStore'
import { createPatchReader } from './createPatchReader'
import { GenUiSpecView } from './GenUiSpecView'
import { UiBlockIdProvider } from './uiBlockId'
import { UiBlockSkeleton } from './UiBlockSkeleton'

const NO_LINES: readonly string[] = []

/** A generated piece of interface within a reply. It grows while it is streaming. */
export function UiBlock({ uiId }: { uiId: string }) {
  const block = useUiBlockStore(({ blocks }) => blocks[uiId])
  const [readLines] = useState(createPatchReader)
  // Deferred, so that a fast stream does not block the user's input.
  const lines = useDeferredValue(block?.lines ?? NO_LINES)
  const streamed = useMemo(() => readLines(lines), [readLines, lines])
  if (!block) return null
  const spec = block.spec ?? streamed
  const isStreaming = block.status === 'streaming'
  if (isStreaming && !spec.elements?.[spec.root ?? '']) return <UiBlockSkeleton />
  return (
    <UiBlockIdProvider value={uiId}>
      <GenUiSpecView spec={spec} loading={isStreaming} />
    </UiBlockIdProvider>
  )
}
