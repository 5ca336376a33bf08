import type { ComponentType } from 'react'

let Strip: ComponentType | undefined

/** Registers the notice that page headers show while the app is offline. Called once, before the first render. */
export function registerPageOfflineStrip(component: ComponentType): void {
  Strip = component
}

export const PageOfflineStrip = () => (Strip ? <Strip /> : null)
