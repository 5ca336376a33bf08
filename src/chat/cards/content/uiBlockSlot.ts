import type { ReactNode } from 'react'

type DrawUiBlock = (uiId: string) => ReactNode

let draw: DrawUiBlock | undefined

/** Generated blocks bring a large library along, so a reply's text only knows where they stand. */
export function registerUiBlock(drawBlock: DrawUiBlock): void {
  draw = drawBlock
}

export const drawUiBlock: DrawUiBlock = (uiId) => draw?.(uiId)
