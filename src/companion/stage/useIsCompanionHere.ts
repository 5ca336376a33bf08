import { useEffect, useId } from 'react'
import { create } from 'zustand'

/** The visible composers. The one that was used last is at the end. */
const useComposersOnView = create<{ ids: readonly string[] }>(() => ({ ids: [] }))

const leave = (id: string) => useComposersOnView.setState(({ ids }) => ({ ids: ids.filter((each) => each !== id) }))
const come = (id: string) =>
  useComposersOnView.setState(({ ids }) => ({ ids: [...ids.filter((each) => each !== id), id] }))

/**
 * Whether the companion is at this composer. Only one composer has it: if a page and the pane beside it both have a
 * composer, the companion goes to the one in use.
 */
export function useIsCompanionHere(isVisible: boolean, isEngaged: boolean): boolean {
  const id = useId()
  useEffect(() => {
    if (!isVisible) return undefined
    come(id)
    return () => leave(id)
  }, [id, isVisible])
  useEffect(() => {
    if (isVisible && isEngaged) come(id)
  }, [id, isVisible, isEngaged])
  return useComposersOnView(({ ids }) => ids.at(-1) === id)
}
