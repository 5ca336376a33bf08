import type { UiBlockSpec } from '@/chat/engine/types'

/** One component alone, as a block. */
export const singleComponentSpec = (type: string, props: Record<string, unknown>): UiBlockSpec => ({
  root: 'root',
  elements: { root: { type, props } },
})
