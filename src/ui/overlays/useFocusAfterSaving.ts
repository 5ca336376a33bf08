import { useLayoutEffect } from 'react'

/** A form loses the focus while it is saved, and a refused one is written on. */
export function useFocusAfterSaving(isBusy: boolean | undefined): void {
  useLayoutEffect(() => {
    const field = document.activeElement
    if (isBusy && field instanceof HTMLElement) return () => field.focus({ preventScroll: true })
  }, [isBusy])
}
