import { useSelection } from '@/ui/lists/useSelection'

export interface DriveSelection {
  /** All that can be chosen together, in the order shown. */
  items: readonly string[]
  ids: ReadonlySet<string>
  count: number
  allSelected: boolean
  toggle: (id: string) => void
  toggleAll: () => void
  setSelection: (ids: ReadonlySet<string>) => void
  clear: () => void
}

/** Files chosen for one action. `singles` are chosen alone, as folders are: their actions are others. */
export function useDriveSelection(items: readonly string[], singles: readonly string[] = []): DriveSelection {
  const choosing = useSelection([...items, ...singles])
  const { ids } = choosing
  // What was chosen has left the list: Back has nothing to end any more.
  if (choosing.isChoosing && !ids.size) choosing.end()

  const setSelection = (next: ReadonlySet<string>) => choosing.keep([...next])
  const allSelected = items.length > 0 && items.every((id) => ids.has(id))
  return {
    items,
    ids,
    count: ids.size,
    allSelected,
    toggle: (id) => {
      if (singles.includes(id)) return setSelection(new Set(ids.has(id) ? [] : [id]))
      const next = new Set([...ids].filter((each) => !singles.includes(each)))
      if (!next.delete(id)) next.add(id)
      setSelection(next)
    },
    toggleAll: () => setSelection(new Set(allSelected ? [] : items)),
    setSelection,
    clear: choosing.end,
  }
}
