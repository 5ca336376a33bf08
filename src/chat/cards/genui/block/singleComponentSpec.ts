import type { UiBlockSpec } from '@/chat/engine/types'

/** The spec of a block with a single component. */
export const singleComponentSpec = (type: string, props: Record<string, unknown>): UiBlockSpec => ({
  root: 'root',
  elements: { root: { type, props } },
})
