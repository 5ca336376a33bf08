import type { ComponentType } from 'react'

let Strip: ComponentType | undefined

/** Called once, before the first page is drawn: what headers show under them while the app is offline. */
export function registerPageOfflineStrip(component: ComponentType): void {
  Strip = component
}

export const PageOfflineStrip = () => (Strip ? <Strip /> : null)
