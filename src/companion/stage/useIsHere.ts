import { useEffect, useId } from 'react'
import { create } from 'zustand'

/** The composers on view; the one that was used last stands at the end. */
const useComposersOnView = create<{ ids: readonly string[] }>(() => ({ ids: [] }))

const leave = (id: string) => useComposersOnView.setState(({ ids }) => ({ ids: ids.filter((each) => each !== id) }))
const come = (id: string) =>
  useComposersOnView.setState(({ ids }) => ({ ids: [...ids.filter((each) => each !== id), id] }))

/** There is only one companion. Where a page and the pane beside it both have a composer, it goes where one writes. */
export function useIsHere(isVisible: boolean, isEngaged: boolean): boolean {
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
