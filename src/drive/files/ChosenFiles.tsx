import { createContext, useContext, useLayoutEffect, useState, useSyncExternalStore, type ReactNode } from 'react'
import { useStableHandlers } from '@/chat/screen/messages/useStableHandlers'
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

interface Choosing {
  chosen: ChosenFiles
  toggle: (id: string) => void
}

const ChoosingContext = createContext<Choosing | undefined>(undefined)

interface ChosenFilesAreaProps {
  selection: DriveSelection
  /** Scrolls while one draws over the files at its edge. */
  scrollContainer: HTMLElement | null
  children: ReactNode
}

/** Stands around cards and rows that can be chosen, one by one or by drawing over them. */
export function ChosenFilesArea({ selection, scrollContainer, children }: ChosenFilesAreaProps) {
  const [chosen] = useState(() => new ChosenFiles())
  const { toggle } = useStableHandlers({ toggle: selection.toggle })
  const [choosing] = useState<Choosing>({ chosen, toggle })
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
export function useChoosing(id: string): { isChosen: boolean; toggle?: () => void } {
  const choosing = useContext(ChoosingContext)
  const isChosen = useSyncExternalStore(choosing?.chosen.subscribe ?? never, () => !!choosing?.chosen.has(id))
  return { isChosen, toggle: choosing && (() => choosing.toggle(id)) }
}
