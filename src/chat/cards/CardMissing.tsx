import { useHasNewRelease } from '@/core/link/newRelease'
import { Button } from '@/ui/form/Button'

/**
 * Shown in place of a card whose code can't be loaded, or whose type this version doesn't know. If the server has a
 * newer version of the app, a button reloads the page. Otherwise nothing is shown: if the connection was lost, the
 * card's code is loaded again automatically.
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
