import { useState } from 'react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { panelTransform } from '@/ui/page/swipePanels'
import { useSwipePanels } from '@/ui/page/useSwipePanels'
import { DRIVE_TABS, type DriveTab, type DriveTabKey } from './driveTabs'
import type { DriveTabProps } from './MediaTab'

interface DriveTabPanelsProps extends DriveTabProps {
  activeKey: DriveTabKey
  tabs?: readonly DriveTab[]
  /** Set where horizontal swipes change the tab. */
  onSwipe?: (key: DriveTabKey) => void
}

const SETTLE_PX = 40

/** The tabs side by side. A tab is mounted when it is first opened, and keeps its state from then on. */
export function DriveTabPanels({ activeKey, tabs = DRIVE_TABS, onSwipe, ...tab }: DriveTabPanelsProps) {
  const { scrollContainer, folderId } = tab
  const index = tabs.findIndex(({ key }) => key === activeKey)
  const [visited, setVisited] = useState<readonly DriveTabKey[]>([])
  if (!visited.includes(activeKey)) setVisited([...visited, activeKey])
  const { offset, isDragging } = useSwipePanels({
    container: scrollContainer,
    panel: index,
    panelCount: tabs.length,
    enabled: onSwipe !== undefined,
    settlePx: SETTLE_PX,
    onChange: (next) => onSwipe?.(tabs[next]!.key),
  })
  return (
    <div className="@container -mx-1 overflow-hidden">
      <div
        style={{
          transform: panelTransform(index, offset),
          transition: isDragging ? 'none' : 'transform var(--duration-slide) var(--ease-out)',
        }}
        className="relative"
      >
        {tabs.map(({ key, label, Tab }, at) => {
          const isActive = at === index
          return (
            visited.includes(key) && (
              <PageActivityProvider key={key} kind="segment" active={isActive}>
                <div
                  role="tabpanel"
                  aria-label={label}
                  inert={!isActive}
                  aria-hidden={!isActive}
                  style={{ left: `${at * 100}%` }}
                  // Only the active tab determines the page's height.
                  className={isActive ? 'relative px-1' : 'absolute top-0 w-full px-1'}
                >
                  {/* Without the `key`, the tab would still show the files of the previous folder. */}
                  <Tab key={folderId} {...tab} />
                </div>
              </PageActivityProvider>
            )
          )
        })}
      </div>
    </div>
  )
}
