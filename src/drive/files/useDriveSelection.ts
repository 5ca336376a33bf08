import { useSelection } from '@/ui/lists/useSelection'

export interface DriveSelection {
  /** The ids that can be selected together, in the displayed order. */
  items: readonly string[]
  ids: ReadonlySet<string>
  count: number
  allSelected: boolean
  toggle: (id: string) => void
  toggleAll: () => void
  setSelection: (ids: ReadonlySet<string>) => void
  clear: () => void
}

/**
 * The files selected for an action. Ids in `singles` can only be selected alone: folders have other actions than files.
 */
export function useDriveSelection(items: readonly string[], singles: readonly string[] = []): DriveSelection {
  const choosing = useSelection([...items, ...singles])
  const { ids } = choosing
  // If no selected file is in the list any more, the selection ends. Otherwise the user would have to go back twice to
  // leave the page.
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
