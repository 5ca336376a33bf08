import { useHasNewRelease } from '@/core/link/newRelease'
import { Button } from '@/ui/form/Button'

/**
 * In place of a card whose code doesn't come, or whose kind this release does not know. After a lost link the code comes
 * by itself; after an update nothing does.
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
