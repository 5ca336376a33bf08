import { createContext, useContext, useLayoutEffect, useState, useSyncExternalStore, type ReactNode } from 'react'
import { useStableHandlers } from '@/ui/useStableHandlers'
import { useDragSelect } from './useDragSelect'
import type { DriveSelection } from './useDriveSelection'

/** Which files are chosen. Each card asks for itself, so that a choice draws only the cards it changes. */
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
 * `together` with others and by drawing over them; `alone`, as folders; `picked` only where things are picked for
 * somewhere else.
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
  /** Files are picked here for somewhere else; folders only lead on. */
  isPicking?: boolean
  /** Scrolls while one draws over the files at its edge. */
  scrollContainer: HTMLElement | null
  children: ReactNode
}

/** Stands around cards and rows that can be chosen, one by one or by drawing over them. */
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

/** Whether a file is chosen, and how to change that; nothing where files are only looked at. */
export function useChoosing(id: string, choice: Choice): { isChosen: boolean; toggle?: () => void } {
  const choosing = useContext(ChoosingContext)
  const isChosen = useSyncExternalStore(choosing?.chosen.subscribe ?? never, () => !!choosing?.chosen.has(id))
  const canChoose = choosing && choice !== (choosing.isPicking ? 'alone' : 'picked')
  return { isChosen, toggle: canChoose ? () => choosing.toggle(id) : undefined }
}
