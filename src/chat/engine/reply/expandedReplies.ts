/** Long replies that the user has just watched growing open whole; older ones are cut. */
const expanded = new Set<string>()

export function markReplyExpanded(id: string): void {
  if (id) expanded.add(id)
}

export const isReplyExpanded = (id: string): boolean => expanded.has(id)
