import type { RefObject } from 'react'
import { ScrollJumpButtons } from '@/ui/page/ScrollJumpButtons'
import { useComposerDock } from './ComposerDockContext'

/** The way to the newest message, above the composer and whatever stands on it. */
export const JumpToLastMessage = ({ container }: { container: RefObject<HTMLElement | null> }) => (
  <ScrollJumpButtons containerRef={container} mode="bottom" cover={useComposerDock()?.cover} />
)
