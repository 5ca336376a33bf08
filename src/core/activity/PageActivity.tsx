import { createContext, useContext, useSyncExternalStore, type ReactNode } from 'react'
import { AppActivityStore, type AppActivity } from './AppActivityStore'

interface PlaceActivity {
  /** Whether the enclosing page is shown. */
  pageActive: boolean
  /** Whether the enclosing segment, a tab within the page, is shown. */
  segmentActive: boolean
}

export interface PageActivity extends PlaceActivity, AppActivity {
  /** The user can see the component. */
  visible: boolean
  /** The component may poll, refresh and record visits. */
  canWork: boolean
}

const PlaceActivityContext = createContext<PlaceActivity>({ pageActive: true, segmentActive: true })

interface PageActivityProviderProps {
  active: boolean
  kind?: 'page' | 'segment'
  children: ReactNode
}

/**
 * Pages and segments stay mounted when the user leaves them. This provider tells the components inside whether they are
 * still shown.
 */
export function PageActivityProvider({ active, kind = 'page', children }: PageActivityProviderProps) {
  const outer = useContext(PlaceActivityContext)
  const pageActive = outer.pageActive && (active || kind !== 'page')
  const segmentActive = outer.segmentActive && (active || kind !== 'segment')
  return <PlaceActivityContext value={{ pageActive, segmentActive }}>{children}</PlaceActivityContext>
}

export function usePageActivity(): PageActivity {
  const { pageActive, segmentActive } = useContext(PlaceActivityContext)
  const { foreground, online } = useAppActivity()
  const visible = foreground && pageActive && segmentActive
  return { pageActive, segmentActive, foreground, online, visible, canWork: visible && online }
}

export const useAppForeground = (): boolean => useAppActivity().foreground

const useAppActivity = (): AppActivity =>
  useSyncExternalStore(AppActivityStore.subscribe, AppActivityStore.getSnapshot, AppActivityStore.getServerSnapshot)
