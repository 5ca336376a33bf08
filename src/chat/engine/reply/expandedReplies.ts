/** Ids of the replies that were streamed on this page. They are shown in full; other long replies are collapsed. */
const expanded = new Set<string>()

export function markReplyExpanded(id: string): void {
  if (id) expanded.add(id)
}

export const isReplyExpanded = (id: string): boolean => expanded.has(id)
