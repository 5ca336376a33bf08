import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import type { ChatHistoryItem, ChatMessage, UiBlockSpec } from '../types'
import { parseChatTokenSegments } from './chatTokens'

/** A generated UI block of a reply. */
export interface UiBlockEntry {
  id: string
  /** JSON Patch lines in the order of their arrival. */
  lines: string[]
  spec: UiBlockSpec | null
  status: 'streaming' | 'done' | 'error'
}

interface UiBlockStore {
  blocks: Record<string, UiBlockEntry>
  /** The option that the user chose, by block id. Only the first answer counts. */
  answers: Record<string, string>
  start(id: string): void
  patch(id: string, lines: readonly string[]): void
  done(id: string, spec: UiBlockSpec): void
  fail(id: string): void
  answer(id: string, option: string): void
  clear(): void
}

export const useUiBlockStore = create<UiBlockStore>()((set, get) => {
  const put = (id: string, entry: Partial<UiBlockEntry>) => {
    const { blocks } = get()
    const before = blocks[id] ?? { id, lines: [], spec: null, status: 'streaming' as const }
    set({ blocks: { ...blocks, [id]: { ...before, ...entry } } })
  }
  const isKnown = (id: string) => Boolean(get().blocks[id])
  return {
    blocks: {},
    answers: {},
    start: (id) => put(id, { lines: [], spec: null, status: 'streaming' }),
    patch: (id, lines) => isKnown(id) && put(id, { lines: [...get().blocks[id]!.lines, ...lines] }),
    done: (id, spec) => put(id, { spec, status: 'done' }),
    fail: (id) => isKnown(id) && put(id, { status: 'error' }),
    answer: (id, option) => !get().answers[id] && set({ answers: { ...get().answers, [id]: option } }),
    clear: () => set({ blocks: {}, answers: {} }),
  }
})
endsWithSession(useUiBlockStore)

/** The options of a block that asks the user to choose. */
function choiceOptions({ root, elements }: UiBlockSpec): string[] {
  const element = root === undefined ? undefined : elements?.[root]
  const options = element?.type === 'ChatChoice' ? element.props?.options : undefined
  return Array.isArray(options) ? options.filter((option): option is string => typeof option === 'string') : []
}

function withAnswer(spec: UiBlockSpec, answer: string): UiBlockSpec {
  const root = spec.elements![spec.root!]!
  return {
    ...spec,
    elements: { ...spec.elements, [spec.root!]: { ...root, props: { ...root.props, answered: answer } } },
  }
}

/** Restores the UI blocks of history items. The user's answer to a block is found in the messages after it. */
export function restoreUiBlocks(items: readonly ChatHistoryItem[]): void {
  const store = useUiBlockStore.getState()
  items.forEach((item, position) => {
    if (!Array.isArray(item.uiSpec)) return
    for (const { id, spec } of item.uiSpec) {
      if (!id || !spec) continue
      const options = choiceOptions(spec)
      const answer = items
        .slice(position + 1)
        .find(({ role, content }) => role === 'user' && options.includes(content?.trim() ?? ''))
        ?.content!.trim()
      if (answer) store.answer(id, answer)
      // Use the server's spec if the block is new here, or if its stream was interrupted.
      if (!store.blocks[id]?.spec) store.done(id, answer ? withAnswer(spec, answer) : spec)
    }
  })
}

/**
 * Finds out which choices the user has already made: a message with the text of an option answers the block above it.
 * An answer from another device arrives without its block, so pass the earlier messages too.
 */
export function restoreChoices(messages: readonly ChatMessage[]): void {
  const store = useUiBlockStore.getState()
  let open: { id: string; options: string[] }[] = []
  for (const { role, content = '', sending, error } of messages) {
    if (role === 'user' && !sending && !error) {
      const words = content.trim()
      for (const { id, options } of open) if (options.includes(words)) store.answer(id, words)
      open = open.filter(({ options }) => !options.includes(words))
    } else if (content.includes('[[ui:'))
      for (const segment of parseChatTokenSegments(content)) {
        if (segment.type !== 'ui' || store.answers[segment.uiId]) continue
        const options = choiceOptions(store.blocks[segment.uiId]?.spec ?? {})
        if (options.length) open.push({ id: segment.uiId, options })
      }
  }
}
