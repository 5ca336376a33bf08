import { LayoutGrid, List } from 'lucide-react'
import { cn } from '@/ui/cn'
import { useDriveViewMode, type DriveViewMode } from './useDriveViewMode'

const MODES = [
  ['grid', '网格视图', LayoutGrid],
  ['list', '列表视图', List],
] as const satisfies [DriveViewMode, string, unknown][]

/** Switches between grid and list, for all pages of the drive. */
export function DriveViewModeToggle() {
  const { viewMode, setViewMode } = useDriveViewMode()
  return (
    <span role="group" aria-label="显示方式" className="flex shrink-0 rounded-full bg-fill p-0.5">
      {MODES.map(([mode, label, Icon]) => (
        <button
          key={mode}
          type="button"
          aria-label={label}
          aria-pressed={mode === viewMode}
          onClick={() => setViewMode(mode)}
          className={cn(
            'relative grid h-6 w-10 place-items-center rounded-full after:absolute after:inset-x-0 after:-inset-y-2.5',
            mode === viewMode ? 'bg-thumb' : 'text-muted-foreground hover:text-foreground',
          )}
        >
          <Icon aria-hidden size={15} />
        </button>
      ))}
    </span>
  )
}
