import { createContext, useContext, useLayoutEffect, useState, useSyncExternalStore, type ReactNode } from 'react'
import { useStableHandlers } from '@/ui/useStableHandlers'
import { useDragSelect } from './useDragSelect'
import type { DriveSelection } from './useDriveSelection'

/** The selected files. Each card subscribes to its own state, so a change rerenders only the cards that it concerns. */
class ChosenFiles {
  private ids: ReadonlySet<string> = new Set()
  private readonly listeners = new Set<() => void>()

  has = (id: string): boolean => this.ids.has(id)

  set(ids: ReadonlySet<string>): void {
    this.ids = ids
    this.listeners.forEach((listener) => listener())
  }

  subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }
}

/**
 * How an item can be selected. `together`: with others, also by dragging over them. `alone`: only by itself, like a
 * folder. `picked`: only in a file picker.
 */
export type Choice = 'together' | 'alone' | 'picked'

interface Choosing {
  chosen: ChosenFiles
  toggle: (id: string) => void
  isPicking: boolean
}

const ChoosingContext = createContext<Choosing | undefined>(undefined)

interface ChosenFilesAreaProps {
  selection: DriveSelection
  /** This is a file picker: files can be selected, folders can only be opened. */
  isPicking?: boolean
  /** Scrolls automatically while the user drags a selection to its edge. */
  scrollContainer: HTMLElement | null
  children: ReactNode
}

/** Wraps cards and rows that can be selected one by one or by dragging over them. */
export function ChosenFilesArea({ selection, isPicking = false, scrollContainer, children }: ChosenFilesAreaProps) {
  const [chosen] = useState(() => new ChosenFiles())
  const { toggle } = useStableHandlers({ toggle: selection.toggle })
  const [choosing] = useState<Choosing>({ chosen, toggle, isPicking })
  const { ids } = selection
  useLayoutEffect(() => chosen.set(ids), [chosen, ids])
  const area = useDragSelect({
    items: selection.items,
    selectedIds: ids,
    onSelectionChange: selection.setSelection,
    scrollContainer,
  })
  return (
    <ChoosingContext value={choosing}>
      <div ref={area}>{children}</div>
    </ChoosingContext>
  )
}

const never = () => () => undefined

/** Whether a file is selected, and how to toggle it. `toggle` is undefined where files can't be selected. */
export function useChoosing(id: string, choice: Choice): { isChosen: boolean; toggle?: () => void } {
  const choosing = useContext(ChoosingContext)
  const isChosen = useSyncExternalStore(choosing?.chosen.subscribe ?? never, () => !!choosing?.chosen.has(id))
  const canChoose = choosing && choice !== (choosing.isPicking ? 'alone' : 'picked')
  return { isChosen, toggle: canChoose ? () => choosing.toggle(id) : undefined }
}
