import type { ReactNode } from 'react'

type DrawUiBlock = (uiId: string) => ReactNode

let draw: DrawUiBlock | undefined

/**
 * Registers the component for generated interface blocks. Replies don't import it, because it needs a large library.
 */
export function registerUiBlock(drawBlock: DrawUiBlock): void {
  draw = drawBlock
}

export const drawUiBlock: DrawUiBlock = (uiId) => draw?.(uiId)
