import { useHasNewRelease } from '@/core/link/newRelease'
import { Button } from '@/ui/form/Button'

/**
 * Replaces a card whose code can't be loaded, or whose type this version of the app doesn't know. Offers to reload the
 * page if there is a newer version, and otherwise shows nothing.
 */
export const CardMissing = () =>
  useHasNewRelease() && (
    <p className="flex items-center justify-between gap-2 rounded-card bg-fill py-1 pr-1 pl-3.5 text-sm text-muted-foreground">
      应用已更新，刷新后可见
      <Button variant="link" size="sm" onClick={() => window.location.reload()}>
        刷新
      </Button>
    </p>
  )
