import { useLayoutEffect } from 'react'

/**
 * A form is inert while it is being saved, and loses the focus. This hook gives it back afterwards, so that the user
 * can go on typing if saving has failed.
 */
export function useFocusAfterSaving(isBusy: boolean | undefined): void {
  useLayoutEffect(() => {
    const field = document.activeElement
    if (isBusy && field instanceof HTMLElement) return () => field.focus({ preventScroll: true })
  }, [isBusy])
}
