/** Moves one item of a list as it is now behind the item that it followed where it was dropped. */
export function placeAgain(now: readonly string[], dropped: readonly string[], moved: string): string[] {
  const others = now.filter((id) => id !== moved)
  const [before] = dropped
    .slice(0, dropped.indexOf(moved))
    .filter((id) => others.includes(id))
    .slice(-1)
  const at = before === undefined ? 0 : others.indexOf(before) + 1
  return [...others.slice(0, at), moved, ...others.slice(at)]
}
