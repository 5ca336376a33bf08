/**
 * Repeats a drag on a list that has changed meanwhile. `now` is the current order, and `dropped` is the order that the
 * user saw after the drag. `moved` is placed after the same item as in `dropped`.
 */
export function reapplyMove(now: readonly string[], dropped: readonly string[], moved: string): string[] {
  const others = now.filter((id) => id !== moved)
  const [before] = dropped
    .slice(0, dropped.indexOf(moved))
    .filter((id) => others.includes(id))
    .slice(-1)
  const at = before === undefined ? 0 : others.indexOf(before) + 1
  return [...others.slice(0, at), moved, ...others.slice(at)]
}
