/*
 * Draws the row of tabs for the kinds of files. It holds no state: the parent passes the active
 * key and changes it in response to `onSelect`.
 */
import { cn } from '@/ui/cn'
import { DRIVE_TABS, type DriveTab, type DriveTabKey } from './driveTabs'

interface DriveTabBarProps {
  activeKey: DriveTabKey
  /**
   * Without it, all `DRIVE_TABS` are shown. The columns share the width equally, so four tabs get
   * a quarter each.
   */
  tabs?: readonly DriveTab[]
  onSelect: (key: DriveTabKey) => void
}

/**
 * Tapping the active tab calls `onSelect` as well, so the parent has to cope with an unchanged
 * key.
 */
export const DriveTabBar = ({ activeKey, tabs = DRIVE_TABS, onSelect }: DriveTabBarProps) => (
  <div role="tablist" aria-label="文件种类" data-keep-clear className="grid auto-cols-fr grid-flow-col gap-1">
    {tabs.map(({ key, label, icon: Icon }) => (
      <button
        key={key}
        type="button"
        role="tab"
        aria-selected={key === activeKey}
        onClick={() => onSelect(key)}
        className={cn(
          'ui-control flex h-12 flex-col items-center justify-center gap-0.5 rounded-control text-2xs @lg:h-9 @lg:flex-row @lg:gap-1.5 @lg:text-sm',
          key === activeKey ? 'bg-primary-soft font-semibold text-primary' : 'text-muted-foreground hover:bg-fill',
        )}
      >
        <Icon aria-hidden className="size-4.5 @lg:size-4" />
        {label}
      </button>
    ))}
  </div>
)
