import type { DriveItem } from '@/services/driveApi'

/** Zero where nobody knows. */
export const timeOf = ({ createdAt }: { createdAt: string }): number => Date.parse(createdAt) || 0

/**
 * Each page of a mixed list brings so many things of each kind, and those of one kind may reach back a year while others
 * end yesterday. What lies beyond such an end waits: the next page would push in before it.
 */
export function newestFirst(items: readonly DriveItem[], pagesRead: number | undefined, perKind: number): DriveItem[] {
  const sorted = [...items].sort((one, other) => timeOf(other) - timeOf(one))
  if (!pagesRead) return sorted
  const ends = (['image', 'audio', 'video', 'file'] as const).map((kind) => {
    const known = sorted.filter(({ category }) => category === kind)
    return known.length >= pagesRead * perKind ? timeOf(known.at(-1)!) : -Infinity
  })
  const end = Math.max(...ends)
  return sorted.filter((item) => timeOf(item) >= end)
}
